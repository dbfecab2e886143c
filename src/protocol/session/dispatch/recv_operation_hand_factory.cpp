#include "protocol/session/dispatch/recv_operation_hand_factory.h"

#include "platform/base/log.h"

namespace {

std::atomic<RecvOperationHandFactory::Frame> frameOfHandlers = nullptr;

}  // namespace

void RecvOperationHandFactory::setFrame(Frame frame) { frameOfHandlers = frame; }

Queue::Block RecvOperationHandFactory::operationWithSEL(const QString& selector,
                                                        const SessionContext& context,
                                                        const SessionContext::Record& dataHandle) {
  const auto proxy = context.serviceProxy();
  const ServiceObject::Handler* handler = proxy ? proxy->handlerFor(selector) : nullptr;
  if (!handler) {
    logWarning(QString("No service of %1 answers %2").arg(context.identifier(), selector));
    return {};
  }
  Queue::Block operation = [proxy, handler, dataHandle] { (*handler)(dataHandle); };
  const Frame frame = frameOfHandlers;
  return frame ? frame(std::move(operation)) : operation;
}

HandlerTable::HandlerTable(std::initializer_list<Entry> entries) {
  for (const Entry& entry : entries) {
    entry.need == kNeedsHandler ? void(selectors_.insert(entry.cmd, entry.selector))
                                : void(silent_.insert(entry.cmd));
  }
}

QStringList HandlerTable::unansweredBy(const SessionContextServiceProxy& services) const {
  QStringList unanswered = selectors_.values();
  unanswered.removeIf([&](const QString& selector) { return services.handlerFor(selector) != nullptr; });
  return unanswered;
}

Queue::Block HandlerTable::operationWithCmd(quint16 cmd, const SessionContext& context,
                                            const SessionContext::Record& dataHandle) const {
  if (silent_.contains(cmd)) return {};
  const auto selector = selectors_.constFind(cmd);
  if (selector == selectors_.constEnd()) {
    logInfo(QString("Command %1 of %2 has no handler").arg(cmd).arg(context.identifier()));
    return {};
  }
  return RecvOperationHandFactory::operationWithSEL(*selector, context, dataHandle);
}
