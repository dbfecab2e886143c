#include "protocol/session/session_context_controller.h"

#include "platform/base/log.h"
#include "protocol/session/dispatch/app_operation_factory.h"
#include "protocol/session/dispatch/mail_operation_factory.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/engine/command_table.h"

namespace {

// A misspelt name, or a service that nobody has entered, loses packets that the server takes for delivered.
// That is logged at once, not when the first of them comes, and a test of the built program reads the log.
template <class Factory>
void configureSession(const QString& identifier, const CommandTable& commands,
                      SessionContextController::Services services, SessionContext::LoginBlock login) {
  SessionContext& context = SessionContext::contextWithIdentifier(identifier);
  context.configure(commands, Factory::operationWithCmd, std::move(services), std::move(login));
  for (const QString& selector : Factory::unansweredBy(*context.serviceProxy()))
    logError(QString("Nothing is registered for %1 of %2").arg(selector, identifier));
}

}  // namespace

void SessionContextController::configWServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  configureSession<WSRecvOperationFactory>(kWServerContext, CommandTable::imServer(), std::move(services),
                                           std::move(sessionLoginBlock));
}

void SessionContextController::configAppServerSessionContext(Services services,
                                                             LoginBlock sessionLoginBlock) {
  configureSession<AppOperationFactory>(kAppServerContext, CommandTable::appServer(), std::move(services),
                                        std::move(sessionLoginBlock));
}

void SessionContextController::configMServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  configureSession<MailOperationFactory>(kMServerContext, CommandTable::mailServer(), std::move(services),
                                         std::move(sessionLoginBlock));
}
