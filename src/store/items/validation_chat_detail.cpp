#include "store/items/validation_chat_detail.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr qint16 kAny = -1;

struct Line {
  qint16 validationType;
  qint16 status;
  const char* text;
};
using Item = ValidationChatDetail;
// The first that fits.
constexpr Line kOwnLines[] = {
    {Item::kFriends, friend_request::kRefused, "拒绝了您的加好友请求"},
    {Item::kFriends, friend_request::kAgreed, "同意了您的加好友请求"},
    {Item::kFriends, friend_request::kAddedUnasked, "同意了您的加好友请求"},
    {Item::kFriends, friend_request::kAddedBack, "已添加您为好友"},
    {Item::kFriends, friend_request::kListFull, "添加失败，您的好友数量已达上限"},
};
constexpr Line kLines[] = {
    {Item::kFriends, friend_request::kAddedUnasked, "已添加您为好友"},
    {Item::kFriends, kAny, "申请加您为好友"},
    {Item::kInvitation, kAny, "邀请您加入群"},
    {Item::kJoinRequest, group_request::kJoined, "已加入群"},
    {Item::kJoinRequest, kAny, "申请加入群"},
    {Item::kAnswer, group_request::kAdmitted, "通过了您加入群的请求"},
    {Item::kAnswer, group_request::kTurnedDown, "拒绝了您加入群的请求"},
    {Item::kAnswer, group_request::kInvitationAccepted, "已同意加入群"},
    {Item::kAnswer, group_request::kInvitationRefused, "拒绝加入群"},
};

}  // namespace

QString ValidationChatDetail::answerText(qint16 status) {
  switch (status) {
    case friend_request::kRefused:
      return localized("拒绝了您的好友请求");
    case friend_request::kAgreed:
    case friend_request::kAddedUnasked:
      return localized("同意了您的加好友请求");
    case friend_request::kAddedBack:
      return localized("已同意并添加您为好友");
    case friend_request::kListFull:
      return localized("添加失败，您的好友数量已达上限");
    default:
      return "";
  }
}

ValidationChatDetail* ValidationChatDetail::writeValidationChatDetailWithPerson(
    Person* person, qint64 groupingSid, const QString& remark, qint16 status, int type, quint32 since1970,
    SaveContext& save) {
  auto* user = Accountx::currentAccount()->personIn(save);
  auto* item = save.create<ValidationChatDetail>();
  item->setUnReadNum(1);
  item->setSender(type == 0 ? person : user);
  if (auto* partner = type == 0 ? user : person) item->setPartners({partner});
  item->setContent(remark);
  item->setLogTime(since1970 - kSecondsFrom1970To2001);
  item->setStatus(status);
  item->setReplayContent(answerText(status));
  item->setGroupsid(groupingSid);
  RecentChat::updateOrCreateWithChat(item, save);
  return item;
}

bool ValidationChatDetail::isOpen() const {
  if (validationType() != kFriends) return status() == group_request::kOpen;
  return status() == friend_request::kOpen && sender() &&
         sender()->personId() != Accountx::currentAccount()->personId();
}

QString ValidationChatDetail::detailTextLabelString() const {
  auto* sender = this->sender();
  // The answer to the user's own request to become friends names the other one.
  bool isAnswer =
      validationType() == 0 && sender && sender->personId() == Accountx::currentAccount()->personId();
  auto find = [&](const auto& lines) -> const Line* {
    auto line = std::ranges::find_if(lines, [&](const Line& line) {
      return line.validationType == validationType() && (line.status == kAny || line.status == status());
    });
    return line == std::end(lines) ? nullptr : &*line;
  };
  const Line* line = isAnswer ? find(kOwnLines) : find(kLines);
  if (!line) return "";
  auto* person = isAnswer ? partners().value(0) : sender;
  return (person ? person->name() : QString()) + localized(QString::fromUtf8(line->text));
}

PublicGroupChat* ValidationChatDetail::publicGroup() const {
  if (groupsid() == 0) return nullptr;
  if (!publicGroup_ || publicGroup_->isGone() || publicGroup_->chatId() != groupsid()) {
    publicGroup_ = accountStore().main().first<PublicGroupChat>({"chatId = %lld", groupsid()});
  }
  return publicGroup_;
}

QString ValidationChatDetail::publicGroupName() const {
  if (groupsid() == 0) return "";
  auto* group = publicGroup();
  return group ? group->name() : QString();
}
