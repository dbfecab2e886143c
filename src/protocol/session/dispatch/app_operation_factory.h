#pragma once

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

// What becomes of the commands of the app server.
class AppOperationFactory {
 public:
  static Queue::Block operationWithCmd(quint16 cmd, SessionContext& context,
                                       const SessionContext::Record& dataHandle, ServiceQueue& /*inQueue*/) {
    return RecvOperationHandFactory::operationWithSEL(cmd, context, dataHandle);
  }
};
