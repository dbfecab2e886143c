#pragma once

#include "protocol/session/dispatch/service_object.h"

class CustomGroupCreateResult;
class CustomGroupsVo;
class CustomGroupUpdateResult;
class GroupAddMemberNotify;
class GroupAddMemberRequest;
class GroupAddMemberResult;
class GroupAdminSelectResult;
class GroupDeleteNotify;
class GroupExitMemberNotify;
class GroupingCreateResult;
class GroupingSelectResult;
class GroupJoinReplayNotify;
class GroupJoinReplyResult;
class GroupJoinRequestNotify;
class GroupJoinRequestResult;
class GroupJoinRequestSuccNotify;
class GroupQueryResult;
class GroupSelectResultVo;
class GroupSetLevelNotify;
class GroupTransAck;
class GroupUpdateNotify;
class MessageTransAck2;
class TransAck;

// Keeps public groups, contact groups and groupings of friends in step with the message server: the lists
// after a login, the answers to the user's own changes, and what others have changed. An answer of state 0 is
// applied as it was asked for (see TransactionList); any other state only reaches the screens. Handlers run
// on the session's service queue.
class GroupService : public ServiceObject {
 public:
  GroupService();

  // Public groups. They are never deleted: one that has been dissolved, or that the user had to leave, stays
  // as a conversation that says so.

  void syncPublicGroup(const std::shared_ptr<GroupSelectResultVo>& groups);
  void createPublicGroup(const std::shared_ptr<GroupTransAck>& result);
  void updatePublicGroup(const std::shared_ptr<GroupTransAck>& result);
  void handleGroupUpdateNotify(const std::shared_ptr<GroupUpdateNotify>& notice);
  void handleDeletePublicGroup(const std::shared_ptr<GroupTransAck>& result);
  void handleGroupDeleteNotify(const std::shared_ptr<GroupDeleteNotify>& notice);
  // The invitation is on its way; who accepts it comes with handleGroupAddMemberNotify().
  void handleGroupAddMember(const std::shared_ptr<GroupAddMemberResult>& result);
  void handleGroupAddMemberNotify(const std::shared_ptr<GroupAddMemberNotify>& notice);
  void handleGroupExitMember(const std::shared_ptr<GroupTransAck>& result);
  void handleGroupExitMemberNotify(const std::shared_ptr<GroupExitMemberNotify>& notice);
  void handleGroupSetLevelNotify(const std::shared_ptr<GroupSetLevelNotify>& notice);
  void handleGroupAdminSelect(const std::shared_ptr<GroupAdminSelectResult>& admins);
  void handleGroupQueryResult(const std::shared_ptr<GroupQueryResult>& found);

  // Requests to join, invitations and the answers to them

  void handleGroupAddMemberRequest(const std::shared_ptr<GroupAddMemberRequest>& invitation);
  void handleGroupJoinRequestResult(const std::shared_ptr<GroupJoinRequestResult>& result);
  void handleGroupJoinRequestNotify(const std::shared_ptr<GroupJoinRequestNotify>& request);
  void handleGroupJoinReplyResult(const std::shared_ptr<GroupJoinReplyResult>& result);
  void handleGroupJoinReplyNotify(const std::shared_ptr<GroupJoinReplayNotify>& reply);
  void handleGroupJoinRequestSuccNotify(const std::shared_ptr<GroupJoinRequestSuccNotify>& notice);

  // Contact groups

  void handleReceiveCustomGroups(const std::shared_ptr<CustomGroupsVo>& groups);
  void createCustomGroup(const std::shared_ptr<CustomGroupCreateResult>& result);
  void updateCustomGroup(const std::shared_ptr<CustomGroupUpdateResult>& result);
  void deleteCustomGroup(const std::shared_ptr<TransAck>& result);

  // Groupings of friends. State 3 says that the grouping is gone at the server.

  void handleSelectGroupingResult(const std::shared_ptr<GroupingSelectResult>& groupings);
  void handleCreateGroupingResult(const std::shared_ptr<GroupingCreateResult>& result);
  void handleUpdateGroupingResult(const std::shared_ptr<MessageTransAck2>& result);
  void handleDeleteGroupingResult(const std::shared_ptr<MessageTransAck2>& result);
  void handleGroupingSetContactResult(const std::shared_ptr<MessageTransAck2>& result);
};

// Groups of any kind have changed.
inline const QString kChangeGroup = "kChangeGroup";
// The answers to the user's own changes, of groups of any kind. The object is the state: 0, or why it failed;
// of a creation a map of "state" and "sid", the new group's id.
inline const QString kCreateGroup = "kCreateGroup";
inline const QString kUpdateGroup = "kUpdateGroup";
inline const QString kDeleteGroup = "kDeleteGroup";
// The object is the record, in a shared pointer.
inline const QString kGroupQueryResultNotification = "kGroupQueryResultNotification";
inline const QString kGroupJoinRequestResultNotification = "kGroupJoinRequestResultNotification";
inline const QString kGroupJoinReplyResultNotification = "kGroupJoinReplyResultNotification";
