#include "protocol/session/dispatch/mail_operation_factory.h"

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

namespace {

const HandlerTable& mailHandlers() {
  static const HandlerTable table{
      {8, "handleNewMailNotify:"}, {10, "handleLoginEx:"},     {17, "handleToBackground:"},
      {19, "handleToFront:"},      {20, "handlePushMessage:"}, {22, "handleLogout:"},
  };
  return table;
}

}  // namespace

Queue::Block MailOperationFactory::operationWithCmd(quint16 cmd, SessionContext& context,
                                                    const SessionContext::Record& dataHandle, ServiceQueue&) {
  return mailHandlers().operationWithCmd(cmd, context, dataHandle);
}

QStringList MailOperationFactory::unansweredBy(const SessionContextServiceProxy& services) {
  return mailHandlers().unansweredBy(services);
}
