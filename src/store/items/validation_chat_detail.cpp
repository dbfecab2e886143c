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
// The first that fits.
constexpr Line kOwnLines[] = {
    {0, 1, "拒绝了您的加好友请求"}, {0, 2, "同意了您的加好友请求"},           {0, 4, "同意了您的加好友请求"},
    {0, 3, "已添加您为好友"},       {0, 5, "添加失败，您的好友数量已达上限"},
};
constexpr Line kLines[] = {
    {0, 4, "已添加您为好友"},           {0, kAny, "申请加您为好友"},
    {101, kAny, "邀请您加入群"},        {102, 2, "已加入群"},
    {102, kAny, "申请加入群"},          {103, 103, "通过了您加入群的请求"},
    {103, 104, "拒绝了您加入群的请求"}, {103, 101, "已同意加入群"},
    {103, 102, "拒绝加入群"},
};

}  // namespace

QString ValidationChatDetail::answerText(qint16 status) {
  switch (status) {
    case 1:
      return localized("拒绝了您的好友请求");
    case 2:
    case 4:
      return localized("同意了您的加好友请求");
    case 3:
      return localized("已同意并添加您为好友");
    case 5:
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
  if (validationType() != 0) return status() == -1;
  return status() == 0 && sender() && sender()->personId() != Accountx::currentAccount()->personId();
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
