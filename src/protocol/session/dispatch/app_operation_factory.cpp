#include "protocol/session/dispatch/app_operation_factory.h"

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

namespace {

const HandlerTable& appHandlers() {
  static const HandlerTable table{
      {30005, "", HandlerTable::kAsksForNothing},  // only for those who follow the session
      {30009, "handDongtaiSend:"},
      {30011, "handDongtaiDelSend:"},
      {30013, "handDongtaiListSync:"},
      {30015, "handleDongtaiPacket:"},
      {30017, "handleDongTaiCommentSend:"},
      {30019, "handleDongTaiZanSend:"},
      {30021, "handleDongtaiMessageListSelect:"},
      {30023, "handFriendDongtaiListSelect:"},
      {30025, "handleDongtaiMessageSelect:"},
      {30027, "handleDongtaiMessageRead:"},
      {30029, "handleDongtaimessageDelete:"},
      {30031, "handDongtaiUpdateListSelect:"},
      {30033, "handleDongtaiCommentDel:"},
      {30034, "handleSyncNotify:"},
      {32004, "handleAfficheDeleteAck:"},
      {32006, "handleAfficheDeleteNotify:"},
      {32008, "handleAfficheSelectResult:"},
      {32010, "handleAfficheReceiptSend:"},
      {32012, "handleAfficheReceiptSelectResult:"},
      {32014, "handleAfficheReceiptNotify:"},
      {32016, "handleAfficheSetReadAck:", HandlerTable::kAsksForNothing},  // a bare acknowledgement
      {32018, "handleAfficheSetReadNotify:"},
      {32020, "handleAfficheReadSelect:"},
  };
  return table;
}

}  // namespace

Queue::Block AppOperationFactory::operationWithCmd(quint16 cmd, SessionContext& context,
                                                   const SessionContext::Record& dataHandle, ServiceQueue&) {
  return appHandlers().operationWithCmd(cmd, context, dataHandle);
}

QStringList AppOperationFactory::unansweredBy(const SessionContextServiceProxy& services) {
  return appHandlers().unansweredBy(services);
}
