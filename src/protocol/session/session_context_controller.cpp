#include "protocol/session/session_context_controller.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "protocol/codec/data_handle_factory.h"
#include "protocol/session/dispatch/app_operation_factory.h"
#include "protocol/session/dispatch/mail_operation_factory.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/engine/command_table.h"
#include "protocol/session/engine/session_runner.h"

namespace {

// A service that nobody has entered, or a record without a handler, loses packets that the server takes for
// delivered. That is logged at once, not when the first of them comes, and a test of the built program reads
// the log.
void configureSession(const QString& identifier, const CommandTable& commands,
                      SessionContext::OperationFactory factory, SessionContextController::Services services,
                      SessionContext::LoginBlock login) {
  SessionContext& context = SessionContext::contextWithIdentifier(identifier);
  context.configure(commands, factory, std::move(services), std::move(login));
  const auto proxy = context.serviceProxy();
  for (const auto& [cmd, receiver] : DataHandleFactory::entries()) {
    if (receiver == identifier && !commands.isOfSession(cmd) && !proxy->handlerFor(cmd))
      logError(QString("Nothing is registered for command %1 of %2").arg(cmd).arg(identifier));
  }
}

}  // namespace

void SessionContextController::configWServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  configureSession(kWServerContext, CommandTable::imServer(), WSRecvOperationFactory::operationWithCmd,
                   std::move(services), std::move(sessionLoginBlock));
}

void SessionContextController::configAppServerSessionContext(Services services,
                                                             LoginBlock sessionLoginBlock) {
  configureSession(kAppServerContext, CommandTable::appServer(), AppOperationFactory::operationWithCmd,
                   std::move(services), std::move(sessionLoginBlock));
}

void SessionContextController::configMServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  configureSession(kMServerContext, CommandTable::mailServer(), MailOperationFactory::operationWithCmd,
                   std::move(services), std::move(sessionLoginBlock));
}

void SessionContextController::finishSending(SessionContext& context) {
  constexpr double kLongest = 5;
  SessionRunner::of(context).finish(kLongest);
  // The event loop has ended, and with it would go the news that a message has arrived.
  if (MainQueue::isMainThread()) MainQueue::shared().runPending();
}
