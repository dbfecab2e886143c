#include "store/records/items/yw_team_msg_sync.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "store/conversations/recent_chat.h"
#include "store/items/service_chat.h"
#include "store/items/service_single_img_msg.h"

#include <limits>

namespace {

// The team has no person in the directory: this one stands for it.
constexpr qint64 kTeamId = std::numeric_limits<qint64>::max();
const QString kTeamName = "YW团队";

Person* team(SaveContext& save) {
  if (auto* person = save.first<Person>({"personId=%lld", kTeamId})) return person;
  auto* person = save.create<Person>();
  person->setPersonId(kTeamId);
  person->setAccount(kTeamName);
  person->setName(kTeamName);
  person->setDomainName(kTeamName);
  person->setHeadPic("10000");
  return person;
}

}  // namespace

BaseChat* YWTeamMsgSync::store(SaveContext& save) {
  if (ywTeamMsgLists.isEmpty()) return nullptr;
  auto* chat = save.first<ServiceChat>();
  if (!chat) chat = save.create<ServiceChat>();
  for (const YWTeamMsgSyncOne& one : ywTeamMsgLists) {
    // The server may send anything twice.
    if (one.sid != 0 &&
        save.count<ServiceSingleImgMsg>({"sid = %lld and logtime = %lld", one.sid, one.updatetime}) > 0) {
      continue;
    }
    auto* article = save.create<ServiceSingleImgMsg>();
    article->setSid(one.sid);
    article->setSenderid(kTeamId);
    article->setLogtime(one.updatetime);
    article->setTitle(one.content);
    article->setContent(one.summary);
    article->setImageUrl(one.imgUrl);
    article->setDetailUrl(one.url);
    article->setChat(chat);
    if (Accountx::currentAccount()->lastLoginTime() < one.updatetime)
      chat->setUnReadNum(chat->unReadNum() + 1);
  }
  // In the order of the team's screen.
  const auto* latest = save.first<ServiceMsg>({}, "logtime:NO,sid:NO");
  chat->setSid(latest->sid());
  chat->setContent(latest->title());
  chat->setLogTime(latest->logtime() - kSecondsFrom1970To2001);
  chat->setPartners({team(save)});

  auto* row = save.first<RecentChat>({"type = %d", kRecentService});
  if (!row) {
    row = save.create<RecentChat>();
    row->setType(kRecentService);
  }
  row->setChat(chat);
  row->setLastUpdateTime(chat->logTime());
  row->setUnReadNum(chat->unReadNum());
  return chat;
}
