#include "protocol/session/dispatch/ws_recv_operation_factory.h"

#include "protocol/session/dispatch/recv_operation_hand_factory.h"

Queue::Block WSRecvOperationFactory::operationWithCmd(quint16 cmd, SessionContext& context,
                                                      const SessionContext::Record& dataHandle,
                                                      ServiceQueue& inQueue) {
  static const std::set<quint16> urgent{121, 122, 240, 241};
  const Queue::Block operation = RecvOperationHandFactory::operationWithSEL(cmd, context, dataHandle);
  if (!operation || !urgent.contains(cmd)) return operation;
  if (inQueue.isPaused()) {
    inQueue.async(operation);
  } else {
    operation();
  }
  return {};
}
