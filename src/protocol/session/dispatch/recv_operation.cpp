#include "protocol/session/dispatch/recv_operation.h"

#include "protocol/codec/data_handle_factory.h"
#include "protocol/codec/messagex.h"
#include "protocol/session/session_context.h"

void RecvOperation::handleNext(SessionContext& context) {
  const std::optional<QByteArray> packet = context.recvList_.takeNext();
  if (!packet) return;
  const quint16 cmd = Messagex::fastParseWithData(*packet)->mCmd;
  const auto record = DataHandleFactory::dataHandleWithPacket(*packet, context.identifier_);
  // Some commands carry no record at all; but no handler runs without the record that it expects.
  const bool isBroken = !record && DataHandleFactory::dataHandleWithCmd(cmd, context.identifier_);
  if (context.recvList_.finishCurrent() && !isBroken) invocateServerMethod(context, record, cmd);
}

void RecvOperation::invocateServerMethod(SessionContext& context, const std::shared_ptr<Parser>& record,
                                         quint16 cmd) {
  if (record) context.notifyDidRecvDataHandle(record, cmd);
  const SessionContext::OperationFactory factory = context.factory();
  const Queue::Block operation =
      factory ? factory(cmd, context, record, context.serviceQueue_) : Queue::Block();
  const auto tellHandled = [&context, record, cmd] {
    if (record) context.tell(&SessionContextDelegate::didHandleRecvData, record, cmd);
  };
  if (!operation) return tellHandled();
  context.serviceQueue_.async([operation, tellHandled] {
    operation();
    tellHandled();
  });
}
