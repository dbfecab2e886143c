#include "service/people/group_desk.h"

#include "directory/records/public_groups/group_add_member_notify.h"
#include "directory/records/public_groups/group_add_member_request.h"
#include "directory/records/public_groups/group_add_member_result.h"
#include "directory/records/public_groups/group_add_vo.h"
#include "directory/records/public_groups/group_admin_select_result.h"
#include "directory/records/public_groups/group_create.h"
#include "directory/records/public_groups/group_delete.h"
#include "directory/records/public_groups/group_delete_notify.h"
#include "directory/records/public_groups/group_exit_member_notify.h"
#include "directory/records/public_groups/group_exit_vo.h"
#include "directory/records/public_groups/group_join_replay.h"
#include "directory/records/public_groups/group_join_replay_notify.h"
#include "directory/records/public_groups/group_join_reply_result.h"
#include "directory/records/public_groups/group_join_request.h"
#include "directory/records/public_groups/group_join_request_notify.h"
#include "directory/records/public_groups/group_join_request_result.h"
#include "directory/records/public_groups/group_join_request_succ_notify.h"
#include "directory/records/public_groups/group_query.h"
#include "directory/records/public_groups/group_query_result.h"
#include "directory/records/public_groups/group_select_result_vo.h"
#include "directory/records/public_groups/group_select_vo.h"
#include "directory/records/public_groups/group_set_level.h"
#include "directory/records/public_groups/group_set_level_notify.h"
#include "directory/records/public_groups/group_trans_ack.h"
#include "directory/records/public_groups/group_update.h"
#include "directory/records/public_groups/group_update_notify.h"
#include "protocol/codec/records/message_ack.h"
#include "store/records/sync/message_kind.h"

GroupDesk::GroupDesk(SessionServer& server, PostOffice& post) : server_(server), post_(post) {
  answerLists();
  answerChanges();
  answerMembers();
  answerRequests();
}

quint32 GroupDesk::create(const QString& name, const QString& synopsis, quint32 createrId,
                          const QList<quint32>& members, quint32 id) {
  Group group{name, synopsis, 1, createrId, {}, {members.begin(), members.end()}, changes_.ofNextChange()};
  group.members.insert(createrId);
  if (id == 0) id = group.time;
  groups_[id] = std::move(group);
  return id;
}

void GroupDesk::setValidateType(quint32 groupId, quint16 validateType) {
  groups_.at(groupId).validateType = validateType;
}

void GroupDesk::setLevel(quint32 groupId, quint32 personId, quint16 level) {
  Group& group = groups_.at(groupId);
  if (!group.members.contains(personId)) return;
  group.admins.erase(personId);
  if (level == 1) group.createrId = personId;
  if (level == 2) group.admins.insert(personId);
  group.time = changes_.ofNextChange();
  GroupSetLevelNotify notice;
  notice.setCmd(150);
  notice.groupId = groupId;
  notice.personId = personId;
  notice.level = level;
  notice.updateTime = group.time;
  server_.push(group.members, notice);
}

QList<quint32> GroupDesk::members(quint32 groupId) const {
  const auto group = groups_.find(groupId);
  if (group == groups_.end()) return {};
  return {group->second.members.begin(), group->second.members.end()};
}

GroupInfoVo GroupDesk::describe(quint32 id, quint32 personId, quint32 time) const {
  enum : quint16 { kMember = 1, kDissolved = 2, kRemoved = 3 };
  if (!isMember(id, personId)) return {id, groups_.contains(id) ? kRemoved : kDissolved, time};
  const Group& group = groups_.at(id);
  GroupDetailInfo detail;
  detail.name = group.name;
  detail.synopsis = group.synopsis;
  detail.validateType = group.validateType;
  detail.createrId = group.createrId;
  detail.adminIds = {group.admins.begin(), group.admins.end()};
  detail.partnerIds = {group.members.begin(), group.members.end()};
  return {id, kMember, group.time, detail};
}

void GroupDesk::answerLists() {
  server_.answer<GroupSelectVo>(131, [this](const Request& from, const GroupSelectVo& request) {
    GroupSelectResultVo answer;
    answer.setCmd(132);
    for (const auto& [id, group] : groups_) {
      if (!group.members.contains(from.personId())) continue;
      if (group.time <= request.time && request.groupIds.contains(id)) continue;
      answer.groupInfos.append(describe(id, from.personId()));
    }
    // Those that the client still has, but the person has no part in.
    for (const quint32 id : request.groupIds) {
      if (!isMember(id, from.personId()))
        answer.groupInfos.append(describe(id, from.personId(), request.time));
    }
    answer.countFields();
    from.session.push(answer);
  });
  server_.answer<MessageAck>(151, [](const Request& from, const MessageAck&) {
    GroupAdminSelectResult nobody;
    nobody.setCmd(152);
    nobody.update_time = from.time;
    from.session.push(nobody);
  });
  server_.answer<GroupQuery>(231, [this](const Request& from, const GroupQuery& request) {
    GroupQueryResult answer;
    answer.setCmd(232);
    answer.transId = request.transid;
    for (const auto& [id, group] : groups_) {
      if (id != request.sid && (request.name.isEmpty() || !group.name.contains(request.name))) continue;
      GroupQueryResultOne found;
      found.sid = id;
      found.name = group.name;
      found.synopsis = group.synopsis;
      found.validateType = group.validateType;
      found.masterId = group.createrId;
      found.masterName = nameOf(group.createrId);
      answer.groups.append(found);
    }
    answer.countFields();
    from.session.push(answer);
  });
}

void GroupDesk::answerChanges() {
  server_.answer<GroupCreate>(133, [this](const Request& from, const GroupCreate& request) {
    if (refusal != 0) return acknowledge(from, 134, request.transid, 0, nullptr);
    const quint32 id = create(request.name, request.synopsis, from.personId(), {});
    setValidateType(id, request.validateType);
    acknowledge(from, 134, request.transid, id, &groups_[id]);
    tellOtherDevices(from, id, groups_[id].time);
  });
  server_.answer<GroupUpdate>(136, [this](const Request& from, const GroupUpdate& request) {
    Group* group = managedGroup(from, request.sid);
    if (group) {
      group->name = request.name;
      group->synopsis = request.synopsis;
      group->validateType = request.validateType;
      group->time = changes_.ofNextChange();
      GroupUpdateNotify notice;
      notice.setCmd(138);
      notice.groupId = request.sid;
      notice.updateTime = group->time;
      notice.validateType = group->validateType;
      notice.name = group->name;
      notice.synopsis = group->synopsis;
      server_.push(group->members, notice);
    }
    acknowledge(from, 137, request.transid, request.sid, group);
  });
  server_.answer<GroupDelete>(139, [this](const Request& from, const GroupDelete& request) {
    Group* group = managedGroup(from, request.sid);
    if (group && group->createrId != from.personId()) group = nullptr;
    acknowledge(from, 140, request.transid, request.sid, group);
    if (!group) return;
    GroupDeleteNotify notice;
    notice.setCmd(141);
    notice.groupId = request.sid;
    notice.updateTime = changes_.ofNextChange();
    group->members.erase(from.personId());
    server_.push(group->members, notice);
    groups_.erase(request.sid);
    tellOtherDevices(from, request.sid, notice.updateTime);
  });
}

void GroupDesk::answerMembers() {
  server_.answer<GroupAddVo>(142, [this](const Request& from, const GroupAddVo& request) {
    GroupAddMemberResult result;
    result.setCmd(143);
    result.transid = request.transid;
    result.sid = request.sid;
    result.update_time = changes_.ofNextChange();
    result.reqid = result.update_time;
    const auto found = groups_.find(request.sid);
    result.state = refusal != 0                                                             ? refusal
                   : found == groups_.end()                                                 ? kNoGroup
                   : !found->second.members.contains(from.personId())                       ? kNoRight
                   : found->second.members.size() + request.personIds.size() > kMostMembers ? kFull
                                                                                            : kDone;
    from.session.push(result);
    if (result.state != kDone) return;
    const Group& group = found->second;
    for (const quint32 personId : request.personIds) {
      if (group.members.contains(personId)) continue;
      const Entry entry{result.reqid, request.sid, personId, from.personId()};
      if (accepts && accepts(personId)) {
        decide(entry, personId, true);
        continue;
      }
      entries_.append(entry);
      GroupAddMemberRequest invitation;
      invitation.setCmd(237);
      invitation.reqid = entry.id;
      invitation.groupid = request.sid;
      invitation.masterid = group.createrId;
      invitation.operationid = from.personId();
      invitation.operationName = nameOf(from.personId());
      invitation.name = group.name;
      invitation.synopsis = group.synopsis;
      post_.notify(personId, message_kind::kGroupRequest, invitation);
    }
  });
  server_.answer<GroupExitVo>(145, [this](const Request& from, const GroupExitVo& request) {
    const bool isLeaving = request.personIds == QList<quint32>{from.personId()};
    const auto found = groups_.find(request.sid);
    Group* group = !isLeaving               ? managedGroup(from, request.sid)
                   : found != groups_.end() ? &found->second
                                            : nullptr;
    if (group && (refusal != 0 || (!isLeaving && request.personIds.contains(group->createrId))))
      group = nullptr;
    if (group) {
      group->time = changes_.ofNextChange();
      GroupExitMemberNotify notice;
      notice.setCmd(147);
      notice.updateTime = group->time;
      notice.groupId = request.sid;
      notice.partnerIds = request.personIds;
      notice.countFields();
      std::set<quint32> told = group->members;
      told.erase(from.personId());
      server_.push(told, notice);
      for (const quint32 personId : request.personIds) {
        group->members.erase(personId);
        group->admins.erase(personId);
      }
      tellOtherDevices(from, request.sid, group->time);
    }
    acknowledge(from, 146, request.transid, request.sid, group);
  });
  server_.answer<GroupSetLevel>(148, [this](const Request& from, const GroupSetLevel& request) {
    from.session.push(149);
    if (managedGroup(from, request.sid)) setLevel(request.sid, request.contactid, request.level);
  });
}

void GroupDesk::answerRequests() {
  server_.answer<GroupJoinRequest>(233, [this](const Request& from, const GroupJoinRequest& request) {
    GroupJoinRequestResult result;
    result.setCmd(234);
    result.transid = request.transid;
    result.sid = request.groupid;
    result.reqid = result.update_time = changes_.ofNextChange();
    const auto found = groups_.find(request.groupid);
    if (refusal != 0 || found == groups_.end()) {
      result.state = refusal != 0 ? refusal : kNoGroup;
      return from.session.push(result);
    }
    const Group& group = found->second;
    constexpr quint16 kClosed = 5, kAsked = 6, kMemberAlready = 7;
    result.state = group.members.contains(from.personId()) ? kMemberAlready
                   : group.members.size() >= kMostMembers  ? kFull
                   : group.validateType == 0               ? kDone
                   : group.validateType == 1               ? kAsked
                                                           : kClosed;
    if (result.state == kDone) {
      join(request.groupid, from.personId());
      GroupJoinRequestSuccNotify joined;
      joined.setCmd(242);
      joined.contactid = from.personId();
      joined.groupid = request.groupid;
      joined.reqid = result.reqid;
      joined.contactName = nameOf(from.personId());
      post_.notify(group.createrId, message_kind::kGroupRequest, joined);
      for (const quint32 admin : group.admins) post_.notify(admin, message_kind::kGroupRequest, joined);
    }
    from.session.push(result);
    if (result.state != kAsked) return;
    const Entry entry{result.reqid, request.groupid, from.personId()};
    if (accepts && accepts(group.createrId)) return decide(entry, group.createrId, true);
    entries_.append(entry);
    GroupJoinRequestNotify notice;
    notice.setCmd(238);
    notice.contactid = from.personId();
    notice.groupid = request.groupid;
    notice.reqid = result.reqid;
    notice.contactName = nameOf(from.personId());
    notice.remark = request.remark;
    post_.notify(group.createrId, message_kind::kGroupRequest, notice);
    for (const quint32 admin : group.admins) post_.notify(admin, message_kind::kGroupRequest, notice);
  });
  server_.answer<GroupJoinReplay>(235, [this](const Request& from, const GroupJoinReplay& reply) {
    GroupJoinReplyResult result;
    result.setCmd(236);
    result.transid = reply.transid;
    result.reqid = reply.reqid;
    result.replyState = reply.state;
    result.update_time = changes_.ofNextChange();
    const auto entry = std::ranges::find_if(entries_, [&](const Entry& entry) {
      // The invited answer for themselves, who asks is answered by those who manage the group.
      return entry.id == reply.reqid && (entry.inviterId != 0 ? entry.personId == from.personId()
                                                              : managedGroup(from, entry.groupId) != nullptr);
    });
    constexpr quint16 kAcceptedBefore = 1, kRefusedBefore = 3, kDissolved = 6;
    if (entry == entries_.end() || entry->isAccepted == false) {
      result.state = kRefusedBefore;
    } else if (entry->isAccepted) {
      result.state = kAcceptedBefore;
    } else if (!groups_.contains(entry->groupId)) {
      result.state = kDissolved;
    } else {
      entry->isAccepted = reply.state == 0;
      result.sid = entry->groupId;
      decide(*entry, from.personId(), reply.state == 0);
    }
    from.session.push(result);
  });
}

GroupDesk::Group* GroupDesk::managedGroup(const Request& from, quint32 groupId) {
  const auto group = groups_.find(groupId);
  return refusal == 0 && group != groups_.end() && group->second.isManagedBy(from.personId()) ? &group->second
                                                                                              : nullptr;
}

void GroupDesk::tellOtherDevices(const Request& from, quint32 groupId, quint32 time) const {
  GroupSelectResultVo change;
  change.setCmd(132);
  change.groupInfos = {describe(groupId, from.personId(), time)};
  change.countFields();
  server_.pushToOthers(from.session, change);
}

void GroupDesk::acknowledge(const Request& from, quint16 cmd, quint32 transid, quint32 groupId,
                            const Group* group) {
  GroupTransAck result;
  result.setCmd(cmd);
  result.transid = transid;
  result.sid = groupId;
  result.state = group ? kDone : refusal != 0 ? refusal : groups_.contains(groupId) ? kNoRight : kNoGroup;
  result.update_time = group ? group->time : from.time;
  from.session.push(result);
}

void GroupDesk::join(quint32 groupId, quint32 personId) {
  Group& group = groups_[groupId];
  group.time = changes_.ofNextChange();
  GroupAddMemberNotify notice;
  notice.setCmd(144);
  notice.updateTime = group.time;
  notice.recvSid = post_.nextId();
  notice.groupId = groupId;
  notice.partnerIds = {personId};
  notice.countFields();
  server_.push(group.members, notice);

  // The newcomer gets the whole group.
  group.members.insert(personId);
  GroupSelectResultVo whole;
  whole.setCmd(132);
  whole.groupInfos = {describe(groupId, personId)};
  whole.countFields();
  server_.push({personId}, whole);
}

void GroupDesk::decide(const Entry& entry, quint32 byPersonId, bool isAccepted) {
  if (isAccepted) join(entry.groupId, entry.personId);
  GroupJoinReplayNotify notice;
  notice.setCmd(239);
  notice.groupid = entry.groupId;
  notice.reqid = entry.id;
  notice.operationId = byPersonId;
  notice.state = isAccepted ? 0 : 1;
  notice.operationName = nameOf(byPersonId);
  post_.notify(entry.inviterId != 0 ? entry.inviterId : entry.personId, message_kind::kGroupRequest, notice);
}
