// Requests to become friends or to join a group, and the answers to them: how each record becomes an item
// that the user can look at and answer. The server may send any of them twice.

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/awaited_friends.h"
#include "directory/person.h"
#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/friends/add_friend_reply_notify_handle.h"
#include "directory/records/public_groups/group_add_member_request.h"
#include "directory/records/public_groups/group_join_replay_notify.h"
#include "directory/records/public_groups/group_join_reply_result.h"
#include "directory/records/public_groups/group_join_request_notify.h"
#include "directory/records/public_groups/group_join_request_result.h"
#include "directory/records/public_groups/group_join_request_succ_notify.h"
#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/objects/save_context.h"
#include "store/conversations/message_time.h"
#include "store/conversations/public_group_chat.h"
#include "store/conversations/recent_chat.h"
#include "store/items/validation_chat_detail.h"
#include "store/receiving/received_message.h"

namespace {

using Item = ValidationChatDetail;

ValidationChatDetail* itemWithSid(quint64 recvSid, SaveContext& save) {
  return save.first<ValidationChatDetail>({"recvSid = %lld", recvSid});
}

Person* personWithId(qint64 personId, SaveContext& save) {
  return save.first<Person>({"personId = %lld", personId});
}

// A new person is asked for by name after the save; until then the id has to do.
Person* friendWithId(qint64 personId, const QString& name, SaveContext& save) {
  if (auto* person = personWithId(personId, save)) return person;
  auto* person = save.create<Person>();
  person->setPersonId(personId);
  person->setAccount("");
  person->setName(name);
  person->setHeadPic("10000");
  return person;
}

// Whoever decides about a request has to know whose it is: the notice names people outside the directory.
Person* senderWithId(quint32 personId, const QString& name, SaveContext& save) {
  auto* person = ReceivedMessage::personWithId(personId, save);
  if (!name.isEmpty() && person->name() == QString::number(personId)) person->setName(name);
  return person;
}

// Notices that come live have no time of their own.
double noticeTime(quint32 since1970) {
  return since1970 >= 2 ? since1970 - kSecondsFrom1970To2001 : message_time::present();
}

void markRead(ValidationChatDetail* item) {
  item->setUnReadNum(0);
  if (auto* row = item->recentChat()) row->setUnReadNum(0);
}

// An answered request rises.
void setTime(ValidationChatDetail* item, double logTime, SaveContext& save) {
  item->setLogTime(logTime);
  if (item->recentChat()) RecentChat::updateOrCreateWithChat(item, save);
}

// What all items about groups have in common; the caller adds what is its own and then the row.
template <class Record>
ValidationChatDetail* groupItem(const Record& record, Item::Kind kind, group_request::Status status,
                                quint32 senderId, const QString& senderName, SaveContext& save) {
  auto* item = save.create<ValidationChatDetail>();
  item->setUnReadNum(1);
  item->setValidationType(kind);
  item->setStatus(status);
  item->setReqid(record.reqid);
  item->setGroupsid(record.groupid);
  item->setRecvSid(qint64(record.recvSid()));
  item->setSender(senderWithId(senderId, senderName, save));
  item->setLogTime(noticeTime(record.update_time));
  return item;
}

ValidationChatDetail* withRow(ValidationChatDetail* item, bool isRead, SaveContext& save) {
  RecentChat::updateOrCreateWithChat(item, save);
  if (isRead) markRead(item);
  return item;
}

// The user's own request to join a group: known by its number when the answer comes, and shown nowhere.
ValidationChatDetail* ownRequest(quint32 reqid, quint32 groupId, double logTime, SaveContext& save) {
  if (auto* known =
          save.first<ValidationChatDetail>({"reqid=%u && validationType=%hu", reqid, Item::kJoinRequest})) {
    return known;
  }
  auto* item = save.create<ValidationChatDetail>();
  item->setValidationType(Item::kJoinRequest);
  item->setSender(Accountx::currentAccount()->personIn(save));
  item->setState(-1);
  item->setReqid(reqid);
  item->setGroupsid(groupId);
  item->setLogTime(logTime);
  return item;
}

PublicGroupChat* groupWithId(quint32 groupId, SaveContext& save) {
  return save.first<PublicGroupChat>({"chatId = %u", groupId});
}

}  // namespace

BaseChat* AddFriendNotifyHandle::store(SaveContext& save) {
  if (itemWithSid(recvSid(), save)) return nullptr;
  auto* person = friendWithId(friendid, QString::number(friendid), save);
  const bool asks = state != 0;
  auto* item = ValidationChatDetail::writeValidationChatDetailWithPerson(
      person, groupingsid, remark, asks ? friend_request::kOpen : friend_request::kAddedUnasked, 0,
      updateTime, save);
  item->setRecvSid(qint64(recvSid()));
  return withRow(item, isRead, save);
}

BaseChat* AddFriendReplyNotifyHandle::store(SaveContext& save) {
  if (itemWithSid(recvSid(), save)) return nullptr;
  using namespace friend_request;
  constexpr Status kStatusOfAnswer[] = {kAddedBack, kAgreed, kRefused};
  auto* person = friendWithId(friendid, "", save);
  const qint16 status = mState < std::size(kStatusOfAnswer) ? kStatusOfAnswer[mState] : kListFull;
  auto* item = status != kListFull
                   ? nullptr
                   : save.first<ValidationChatDetail>(
                         {"subquery(partners,$person,$person.personId = %lld).@count>0 and status=%d",
                          qint64(friendid), kListFull});
  if (item) {
    item->setUnReadNum(1);
    item->setLogTime(updateTime - kSecondsFrom1970To2001);
  } else {
    item = ValidationChatDetail::writeValidationChatDetailWithPerson(person, groupingsid, "", status, 1,
                                                                     updateTime, save);
  }
  if (mState <= 1) runOnMain([id = qint64(friendid)] { awaited_friends::join(id); });
  if (mState <= 1 && person->myGroupTime() < updateTime) {
    person->setIsFriend(true);
    person->setMyGroupTime(updateTime);
  }
  item->setRecvSid(qint64(recvSid()));
  return withRow(item, isRead, save);
}

BaseChat* GroupAddMemberRequest::store(SaveContext& save) {
  if (auto* known = itemWithSid(recvSid(), save)) return known;
  auto* group = groupWithId(groupid, save);
  if (!group) {
    group = save.create<PublicGroupChat>();
    group->setChatState(PublicGroupChat::kMember);
    group->setChatId(groupid);
    group->setCreater(personWithId(masterid, save));
    CommManager::publicGroupSync(group);
  }
  // An invitation may be fetched long after: whoever has the group's own list knows better.
  if (group->chatState() != PublicGroupChat::kMember || group->updateTime() == 0) {
    group->setName(name);
    group->setSynopsis(synopsis);
  }
  return withRow(groupItem(*this, Item::kInvitation, group_request::kOpen, operationid, operationName, save),
                 isRead, save);
}

BaseChat* GroupJoinRequestNotify::store(SaveContext& save) {
  if (auto* known = itemWithSid(recvSid(), save)) return known;
  if (contactid == Accountx::currentAccount()->personId()) {
    return ownRequest(reqid, groupid, noticeTime(update_time), save);
  }
  if (!groupWithId(groupid, save)) return nullptr;
  auto* item = groupItem(*this, Item::kJoinRequest, group_request::kOpen, contactid, contactName, save);
  item->setContent(remark);
  return withRow(item, isRead, save);
}

BaseChat* GroupJoinRequestSuccNotify::store(SaveContext& save) {
  if (auto* known = itemWithSid(recvSid(), save)) return known;
  return withRow(groupItem(*this, Item::kJoinRequest, group_request::kJoined, contactid, contactName, save),
                 isRead, save);
}

BaseChat* GroupJoinReplayNotify::store(SaveContext& save) {
  if (auto* known = itemWithSid(recvSid(), save)) return known;
  auto* asked = save.first<ValidationChatDetail>({"reqid = %u", reqid});
  if (!asked) return nullptr;
  const qint64 ownId = Accountx::currentAccount()->personId();
  if (asked->validationType() == Item::kJoinRequest && operationId == ownId) {
    asked->setStatus(state == 0 ? group_request::kAgreed : group_request::kRefused);
    setTime(asked, noticeTime(update_time), save);
    return asked;
  }
  if (!asked->sender() || asked->sender()->personId() != ownId) return nullptr;
  auto status = group_request::kAgreed;
  if (asked->validationType() == Item::kJoinRequest)
    status = state == 0 ? group_request::kAdmitted : group_request::kTurnedDown;
  if (asked->validationType() == Item::kInvitation)
    status = state == 0 ? group_request::kInvitationAccepted : group_request::kInvitationRefused;
  return withRow(groupItem(*this, Item::kAnswer, status, operationId, operationName, save), isRead, save);
}

BaseChat* GroupJoinRequestResult::store(SaveContext& save) {
  constexpr int kJoinedAtOnce = 0, kSentToAdministrators = 6;
  if (state == kSentToAdministrators) {
    return ownRequest(reqid, sid, update_time - kSecondsFrom1970To2001, save);
  }
  if (state != kJoinedAtOnce) return nullptr;
  auto* group = groupWithId(sid, save);
  if (!group) {
    group = save.create<PublicGroupChat>();
    group->setChatId(sid);
  }
  CommManager::publicGroupSync(group);
  return nullptr;
}

BaseChat* GroupJoinReplyResult::store(SaveContext& save) {
  auto* item = save.first<ValidationChatDetail>({"reqid = %u", reqid});
  if (!item || item->status() >= 0) return item;
  if (item->validationType() == Item::kInvitation && replyState == 0) {
    // Whatever the outcome: the user may have joined on another device.
    if (auto* group = groupWithId(quint32(item->groupsid()), save)) CommManager::publicGroupSync(group);
  }
  if (state == 0) item->setStatus(replyState == 0 ? group_request::kAgreed : group_request::kRefused);
  if (state == 1) item->setStatus(group_request::kAgreed);
  if (state == 3 || state == 4) item->setStatus(group_request::kHandled);
  if (state == 6) item->setStatus(group_request::kDissolved);
  setTime(item, update_time - kSecondsFrom1970To2001, save);
  return item;
}
