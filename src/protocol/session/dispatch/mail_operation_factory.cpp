#include "protocol/session/dispatch/mail_operation_factory.h"

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

Queue::Block MailOperationFactory::operationWithCmd(quint16 cmd, SessionContext& context,
                                                    const SessionContext::Record& dataHandle, ServiceQueue&) {
  static const HandlerTable handlers{
      {8, "handleNewMailNotify:"}, {10, "handleLoginEx:"},     {17, "handleToBackground:"},
      {19, "handleToFront:"},      {20, "handlePushMessage:"}, {22, "handleLogout:"},
  };
  return handlers.operationWithCmd(cmd, context, dataHandle);
}
