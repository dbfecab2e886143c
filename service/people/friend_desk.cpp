#include "service/people/friend_desk.h"

#include "directory/records/contact_groups/create_custom_group_vo.h"
#include "directory/records/contact_groups/custom_group_create_result.h"
#include "directory/records/contact_groups/custom_group_update_result.h"
#include "directory/records/contact_groups/custom_groups_vo.h"
#include "directory/records/contact_groups/delete_custom_groups_vo.h"
#include "directory/records/contact_groups/grouping_create.h"
#include "directory/records/contact_groups/grouping_create_result.h"
#include "directory/records/contact_groups/grouping_delete.h"
#include "directory/records/contact_groups/grouping_select_result.h"
#include "directory/records/contact_groups/grouping_set_contact.h"
#include "directory/records/contact_groups/grouping_update.h"
#include "directory/records/contact_groups/update_custom_groups_vo.h"
#include "directory/records/friends/add_friend_handle.h"
#include "directory/records/friends/add_friend_notify_handle.h"
#include "directory/records/friends/add_friend_reply_handle.h"
#include "directory/records/friends/add_friend_reply_notify_handle.h"
#include "directory/records/friends/delete_friend_handle.h"
#include "directory/records/friends/delete_friend_result_handle.h"
#include "directory/records/friends/friend_result_handle.h"
#include "directory/records/friends/friend_select.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/message_trans_ack2.h"
#include "protocol/codec/records/trans_ack.h"
#include "service/messages/sync_notice.h"
#include "store/records/members/temp_friend_handle.h"
#include "store/records/members/temp_friend_result_handle.h"
#include "store/records/sync/message_kind.h"

namespace {

constexpr quint16 kNameTaken = 1, kGone = 3;

bool hasName(const auto& groups, const QString& name) {
  return std::ranges::any_of(
      groups, [&](const auto& each) { return !each.second.isDeleted && each.second.name == name; });
}

// One that was never heard of may date from before the service was started.
bool isDeleted(const auto& groups, quint32 id) { return groups.contains(id) && groups.at(id).isDeleted; }

}  // namespace

FriendDesk::FriendDesk(SessionServer& server, PostOffice& post) : server_(server), post_(post) {
  answerFriends();
  answerGroupings();
  answerContactGroups();
}

void FriendDesk::addContactGroup(quint32 personId, quint32 id, const QString& name,
                                 const QList<quint32>& members) {
  QStringList ids;
  for (const quint32 member : members) ids.append(QString::number(member));
  auto& groups = contacts_[personId].groups;
  groups[id] = {id, name, ids.join(','), quint32(groups.size() + 1), 0, false, changes_.ofNextChange()};
}

std::map<QString, std::set<quint32>> FriendDesk::contactGroupsOf(quint32 personId) {
  std::map<QString, std::set<quint32>> groups;
  for (const auto& [id, group] : contacts_[personId].groups) {
    if (group.isDeleted) continue;
    auto& members = groups[group.name];
    for (const QString& member : group.members.split(',', Qt::SkipEmptyParts))
      members.insert(member.toUInt());
  }
  return groups;
}

void FriendDesk::answerFriends() {
  server_.answer<MessageAck>(186, [this](const Request& from, const MessageAck& request) {
    FriendSelect answer;
    answer.setCmd(187);
    for (const auto& [id, entry] : contactsOf(from).friends) {
      if (entry.time <= request.mAck) continue;
      if (entry.isFriend) {
        answer.normalPersons.append({id, entry.time, entry.groupingId});
      } else {
        answer.deletedPersons.append({id, entry.time});
      }
    }
    from.session.push(answer);
  });
  server_.answer<AddFriendHandle>(188, [this](const Request& from, const AddFriendHandle& request) {
    FriendResultHandle result;
    result.setCmd(189);
    result.transid = request.transid;
    result.friendid = request.friendid;
    result.groupingsid = request.groupingsid;
    enum : quint16 { kAdded = 0, kAsked = 1, kUnknown = 2, kRefused = 6 };
    const quint32 check = friendCheckOf(request.friendid);
    result.mState = friendResult.value_or(check == 0   ? kUnknown
                                          : check == 1 ? kAdded
                                          : check == 2 ? kAsked
                                                       : kRefused);
    result.updateTime = changes_.ofNextChange();
    from.session.push(result);
    if (friendResult || result.mState > kAsked) return;
    contactsOf(from).friends[request.friendid].groupingId = request.groupingsid;
    const bool isAccepted = result.mState == kAsked && accepts && accepts(request.friendid);
    if (result.mState == kAdded || isAccepted) {
      befriend(from.personId(), request.friendid);
      changed(from, 3);
    }
    if (isAccepted) {
      AddFriendReplyNotifyHandle reply;
      reply.setCmd(201);
      reply.friendid = request.friendid;
      reply.mState = 1;
      reply.updateTime = changes_.ofNextChange();
      post_.notify(from.personId(), message_kind::kFriendRequest, reply);
    } else {
      tellOfRequest(request.friendid, from.personId(), request.remark, result.mState == kAsked,
                    request.groupingsid);
    }
  });
  server_.answer<AddFriendReplyHandle>(190, [this](const Request& from, const AddFriendReplyHandle& request) {
    FriendResultHandle result;
    result.setCmd(191);
    result.transid = request.transid;
    result.friendid = request.friendid;
    result.replayState = request.mState;
    result.updateTime = changes_.ofNextChange();
    result.mState = friendResult.value_or(0);
    from.session.push(result);
    if (friendResult) return;
    if (request.mState == 0) {
      befriend(from.personId(), request.friendid);
      changed(from, 3);
    }
    if (request.mState <= 1) befriend(request.friendid, from.personId());
    AddFriendReplyNotifyHandle notice;
    notice.setCmd(201);
    notice.friendid = from.personId();
    notice.mState = request.mState;
    notice.updateTime = changes_.ofNextChange();
    post_.notify(request.friendid, message_kind::kFriendRequest, notice);
  });
  server_.answer<DeleteFriendHandle>(192, [this](const Request& from, const DeleteFriendHandle& request) {
    if (!friendResult) {
      befriend(from.personId(), request.friendid, false);
      changed(from, 3);
    }
    if (!friendResult && request.deleteSelf == 0) {
      befriend(request.friendid, from.personId(), false);
      server_.push({request.friendid}, syncNotice(3, changes_.ofNextChange()));
    }
    DeleteFriendResultHandle result;
    result.setCmd(193);
    result.state = friendResult.value_or(0);
    result.transid = request.transid;
    result.friendid = request.friendid;
    result.updateTime = contactsOf(from).friends[request.friendid].time;
    from.session.push(result);
  });
  // Whoever wants to may write to anybody here, so there is nothing to note.
  server_.answer<TempFriendHandle>(194, [](const Request& from, const TempFriendHandle& request) {
    TempFriendResultHandle result;
    result.setCmd(195);
    result.transid = request.transid;
    result.friendid = request.friendid;
    from.session.push(result);
  });
}

void FriendDesk::answerGroupings() {
  server_.answer<MessageAck>(176, [this](const Request& from, const MessageAck& request) {
    GroupingSelectResult answer;
    answer.setCmd(177);
    for (const auto& [id, grouping] : contactsOf(from).groupings) {
      if (grouping.time <= request.mAck) continue;
      answer.groupings.append(
          {id, quint16(grouping.isDeleted ? 1 : 0), grouping.time, grouping.orderId, grouping.name});
    }
    answer.countFields();
    from.session.push(answer);
  });
  server_.answer<GroupingCreate>(178, [this](const Request& from, const GroupingCreate& request) {
    auto& groupings = contactsOf(from).groupings;
    GroupingCreateResult result;
    result.setCmd(179);
    result.transid = request.transid;
    result.state = refusal != 0 ? refusal : hasName(groupings, request.name) ? kNameTaken : 0;
    if (result.state != 0) return from.session.push(result);
    result.sid = result.updateTime = changes_.ofNextChange();
    result.orderid = quint32(groupings.size() + 1);
    groupings[result.sid] = {request.name, result.orderid, false, result.updateTime};
    from.session.push(result);
  });
  // Gives the time of the change, 0 when it is refused.
  const auto acknowledge = [this](const Request& from, quint16 cmd, quint32 transid, bool isGone = false) {
    MessageTransAck2 result;
    result.setCmd(cmd);
    result.transid = transid;
    result.state = refusal != 0 ? refusal : isGone ? kGone : 0;
    if (result.state == 0) result.updateTime = changes_.ofNextChange();
    from.session.push(result);
    return result.updateTime;
  };
  server_.answer<GroupingUpdate>(180, [=, this](const Request& from, const GroupingUpdate& request) {
    const quint32 time = acknowledge(from, 181, request.transid);
    if (time == 0) return;
    for (const auto& change : request.groupgings) {
      contactsOf(from).groupings[change.sid] = {change.groupingName, change.orderid, false, time};
    }
  });
  server_.answer<GroupingDelete>(182, [=, this](const Request& from, const GroupingDelete& request) {
    const quint32 time = acknowledge(from, 183, request.transid);
    if (time == 0) return;
    for (const quint32 id : request.sids) contactsOf(from).groupings[id] = {{}, 0, true, time};
  });
  server_.answer<GroupingSetContact>(184, [=, this](const Request& from, const GroupingSetContact& request) {
    const quint32 time =
        acknowledge(from, 185, request.transid, isDeleted(contactsOf(from).groupings, request.sid));
    if (time == 0) return;
    for (const quint32 id : request.personIds) contactsOf(from).friends[id] = {true, request.sid, time};
    changed(from, 3);
  });
}

void FriendDesk::answerContactGroups() {
  server_.answer<MessageAck>(104, [this](const Request& from, const MessageAck& request) {
    CustomGroupsVo answer;
    answer.setCmd(105);
    for (const auto& [id, group] : contactsOf(from).groups) {
      if (group.time <= request.mAck) continue;
      answer.customGroups.append({id, group.clientTime, quint16(group.isDeleted ? 1 : 0), group.time,
                                  group.orderId, group.chatId, group.name, group.members});
    }
    from.session.push(answer);
  });
  server_.answer<CreateCustomGroupVo>(98, [this](const Request& from, const CreateCustomGroupVo& request) {
    CustomGroupCreateResult result;
    result.setCmd(99);
    result.transid = request.transid;
    result.mid = request.mid;
    result.state = refusal != 0 ? refusal : hasName(contactsOf(from).groups, request.name) ? kNameTaken : 0;
    if (result.state != 0) return from.session.push(result);
    result.sid = result.update_time = changed(from, 1);
    contactsOf(from).groups[result.sid] = {request.mid, request.name, request.members,   request.orderid,
                                           0,           false,        result.update_time};
    from.session.push(result);
  });
  server_.answer<UpdateCustomGroupsVo>(100, [this](const Request& from, const UpdateCustomGroupsVo& request) {
    CustomGroupUpdateResult result;
    result.setCmd(101);
    result.transid = request.transid;
    result.state = refusal;
    for (const auto& group : request.groupsList) {
      if (isDeleted(contactsOf(from).groups, group.sid)) result.state = kGone;
    }
    if (result.state != 0) return from.session.push(result);
    result.update_time = changed(from, 1);
    for (const auto& group : request.groupsList) {
      contactsOf(from).groups[group.sid] = {group.mid,    group.name, group.members,     group.orderid,
                                            group.chatid, false,      result.update_time};
    }
    from.session.push(result);
  });
  server_.answer<DeleteCustomGroupsVo>(102, [this](const Request& from, const DeleteCustomGroupsVo& request) {
    TransAck result;
    result.setCmd(103);
    result.transid = request.transid;
    result.state = refusal;
    if (result.state != 0) return from.session.push(result);
    const quint32 time = changed(from, 1);
    for (const auto& group : request.groupsList) {
      contactsOf(from).groups[group.sid] = {group.mid, {}, {}, 0, 0, true, time};
    }
    from.session.push(result);
  });
}

void FriendDesk::tellOfRequest(quint32 personId, quint32 askerId, const QString& remark, bool waits,
                               quint32 groupingId) {
  AddFriendNotifyHandle notice;
  notice.setCmd(199);
  notice.friendid = askerId;
  notice.groupingsid = groupingId;
  notice.state = waits ? 1 : 0;
  notice.remark = remark;
  notice.updateTime = changes_.ofNextChange();
  post_.notify(personId, message_kind::kFriendRequest, notice);
}

void FriendDesk::befriend(quint32 personId, quint32 friendId, bool isFriend) {
  Friend& entry = contacts_[personId].friends[friendId];
  entry.isFriend = isFriend;
  entry.time = changes_.ofNextChange();
}

quint32 FriendDesk::changed(const Request& from, quint16 list) {
  const quint32 time = changes_.ofNextChange();
  server_.pushToOthers(from.session, syncNotice(list, time));
  return time;
}
