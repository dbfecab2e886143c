#include "protocol/session/dispatch/recv_operation_hand_factory.h"

#include "platform/base/log.h"

namespace {

std::atomic<RecvOperationHandFactory::Frame> frameOfHandlers = nullptr;

}  // namespace

void RecvOperationHandFactory::setFrame(Frame frame) { frameOfHandlers = frame; }

Queue::Block RecvOperationHandFactory::operationWithSEL(quint16 cmd, const SessionContext& context,
                                                        const SessionContext::Record& dataHandle) {
  const auto proxy = context.serviceProxy();
  const ServiceObject::Handler* handler = proxy ? proxy->handlerFor(cmd) : nullptr;
  if (!handler) logInfo(QString("Command %1 of %2 has no handler").arg(cmd).arg(context.identifier()));
  if (!handler || !*handler) return {};
  Queue::Block operation = [proxy, handler, dataHandle] { (*handler)(dataHandle); };
  const Frame frame = frameOfHandlers;
  return frame ? frame(std::move(operation)) : operation;
}
