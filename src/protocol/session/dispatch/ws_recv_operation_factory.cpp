#include "protocol/session/dispatch/ws_recv_operation_factory.h"

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

namespace {

const HandlerTable& imHandlers() {
  static const HandlerTable table{
      {14, "", HandlerTable::kAsksForNothing},  // who is there: nobody follows it
      {15, "", HandlerTable::kAsksForNothing},
      {16, "", HandlerTable::kAsksForNothing},
      {17, "saveChatWithBaseChatRecvVo:"},
      {21, "chatAddNotify:recvTime:"},
      {23, "chatExitNotify:recvTime:"},
      {41, "handleOffLineFile:"},
      {43, "handleOffLineFileGroup:"},
      {58, "updateContactsWithIsolationIdVo:"},
      {68, "deleteContactsWithDeleteContactsVo:"},
      {74, "saveChatWithBaseChatRecvVo:"},
      {75, "handleTempChatAnswer:"},
      {79, "updateDomainGroupWithDomainGroupVo:"},
      {81, "updateOrganizationWithDomainsDetailInfoVo:"},
      {83, "handleReceiveContactInfo:"},
      {89, "handlePushset:"},
      {93, "handleSelfStateNotify:"},
      {95, "handleOnlineListVo:"},
      {99, "createCustomGroup:"},
      {101, "updateCustomGroup:"},
      {103, "deleteCustomGroup:"},
      {105, "handleReceiveCustomGroups:"},
      {118, "handleContactAddNotify"},
      {123, "offlineMsgEnd"},
      {125, "updateContactsWithContactPriv:"},
      {126, "handleGetOAMessage:"},
      {132, "syncPublicGroup:"},
      {134, "createPublicGroup:"},
      {137, "updatePublicGroup:"},
      {138, "handleGroupUpdateNotify:"},
      {140, "handleDeletePublicGroup:"},
      {141, "handleGroupDeleteNotify:"},
      {143, "handleGroupAddMember:"},
      {144, "handleGroupAddMemberNotify:"},
      {146, "handleGroupExitMember:"},
      {147, "handleGroupExitMemberNotify:"},
      {149, "handleGroupSetLevel:", HandlerTable::kAsksForNothing},  // a bare acknowledgement
      {150, "handleGroupSetLevelNotify:"},
      {152, "handleGroupAdminSelect:"},
      {155, "handleSingleMediaInvite:recvTime:", HandlerTable::kAsksForNothing},  // there are no calls
      {156, "handleSingleMediaAnswer:recvTime:", HandlerTable::kAsksForNothing},
      {165, "handleSyncNotify:"},
      {167, "handleSetNoHint:"},
      {169, "handleSelectNoHint:"},
      {171, "handleSetContactConf:"},
      {173, "handleContactConf:"},
      {175, "handlePrivilegeSelect:"},
      {177, "handleSelectGroupingResult:"},
      {179, "handleCreateGroupingResult:"},
      {181, "handleUpdateGroupingResult:"},
      {183, "handleDeleteGroupingResult:"},
      {185, "handleGroupingSetContactResult:"},
      {187, "handleFriendSelectResult:"},
      {189, "handleAddFriendResult:"},
      {191, "handleAddFriendReplayResult:"},
      {193, "handleDeleteFriendResult:"},
      {195, "handleTempFriendResult:", HandlerTable::kAsksForNothing},  // changes nothing
      {199, "handleAddFriendNotify:"},
      {201, "handleAddFriendReplayNotify:"},
      {203, "handleOrganizationConfSelect:"},
      {205, "handleContactConfSelectMultiple:"},
      {207, "handleContactSearchResult:"},
      {212, "handleMessageListSync:"},
      {214, "handleMessageGet:"},
      {215, "handleReadStateSet:"},
      {218, "handleReadStateSync:"},
      {224, "handleOffLineFile:"},
      {228, "handleSetDongtaiBackground:"},
      {230, "handleGetDongtaiBackground:"},
      {232, "handleGroupQueryResult:"},
      {234, "handleGroupJoinRequestResult:"},
      {236, "handleGroupJoinReplyResult:"},
      {237, "handleGroupAddMemberRequest:"},
      {238, "handleGroupJoinRequestNotify:"},
      {239, "handleGroupJoinReplyNotify:"},
      {242, "handleGroupJoinRequestSuccNotify:"},
      {243, "handleRecvLocationMessage:"},
      {245,
       "handleGetLocationMessage:", HandlerTable::kAsksForNothing},  // the synchronisation brings the place
      {255, "handleYWTeamMsgSync:"},
      {256, "handleYWTeamMsgSync:"},
      {259, "handleYWTeamMsgSync:"},
      {260, "handleYWTeamMsgSync:"},
      {269, "handleAfficheReceiptRemind:"},
      {270, "handleOfflineFileFeedback:"},
  };
  return table;
}

// What the user may send changes at once, ahead of the messages that wait for their handlers.
const HandlerTable& urgentHandlers() {
  static const HandlerTable table{
      {121, "handleContactSendProhibitedNotify"},
      {122, "handleContactSendUnProhibitedNotify"},
      {240, "handleContactSendFileProhibitedNotify"},
      {241, "handleContactSendFileUnProhibitedNotify"},
  };
  return table;
}

}  // namespace

Queue::Block WSRecvOperationFactory::operationWithCmd(quint16 cmd, SessionContext& context,
                                                      const SessionContext::Record& dataHandle,
                                                      ServiceQueue& inQueue) {
  if (!urgentHandlers().has(cmd)) return imHandlers().operationWithCmd(cmd, context, dataHandle);
  if (const Queue::Block urgent = urgentHandlers().operationWithCmd(cmd, context, dataHandle)) {
    if (inQueue.isPaused()) {
      inQueue.async(urgent);
    } else {
      urgent();
    }
  }
  return {};
}

QStringList WSRecvOperationFactory::unansweredBy(const SessionContextServiceProxy& services) {
  return imHandlers().unansweredBy(services) + urgentHandlers().unansweredBy(services);
}
