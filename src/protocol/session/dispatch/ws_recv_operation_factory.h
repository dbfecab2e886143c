#pragma once

#include "protocol/session/session_context.h"

// What becomes of the commands of the message servers.
class WSRecvOperationFactory {
 public:
  // What the user may send changes at once, ahead of the messages that wait for their handlers: then there is
  // nothing left for the queue.
  static Queue::Block operationWithCmd(quint16 cmd, SessionContext& context,
                                       const SessionContext::Record& dataHandle, ServiceQueue& inQueue);
};
