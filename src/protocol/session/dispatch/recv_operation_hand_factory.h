#pragma once

#include "protocol/session/session_context.h"

// Makes the operation that hands a received command to the service that answers it.
class RecvOperationHandFactory {
 public:
  // The command selects the handler. Nothing when it asks for nothing; and a line in the log when no service
  // knows it.
  static Queue::Block operationWithSEL(quint16 cmd, const SessionContext& context,
                                       const SessionContext::Record& dataHandle);

  // What goes around every handler, made when its packet arrives: it may run much later. Once, at launch.
  using Frame = Queue::Block (*)(Queue::Block handler);
  static void setFrame(Frame frame);
};
