#include "protocol/session/session_context_controller.h"

#include "protocol/session/dispatch/app_operation_factory.h"
#include "protocol/session/dispatch/mail_operation_factory.h"
#include "protocol/session/dispatch/ws_recv_operation_factory.h"
#include "protocol/session/engine/command_table.h"

void SessionContextController::configWServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  SessionContext::contextWithIdentifier(kWServerContext)
      .configure(CommandTable::imServer(), WSRecvOperationFactory::operationWithCmd, std::move(services),
                 std::move(sessionLoginBlock));
}

void SessionContextController::configAppServerSessionContext(Services services,
                                                             LoginBlock sessionLoginBlock) {
  SessionContext::contextWithIdentifier(kAppServerContext)
      .configure(CommandTable::appServer(), AppOperationFactory::operationWithCmd, std::move(services),
                 std::move(sessionLoginBlock));
}

void SessionContextController::configMServerSessionContext(Services services, LoginBlock sessionLoginBlock) {
  SessionContext::contextWithIdentifier(kMServerContext)
      .configure(CommandTable::mailServer(), MailOperationFactory::operationWithCmd, std::move(services),
                 std::move(sessionLoginBlock));
}
