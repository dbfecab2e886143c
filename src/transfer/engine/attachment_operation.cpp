#include "transfer/engine/attachment_operation.h"

#include "protocol/codec/records/message_ack.h"
#include "transfer/records/message_attach_login.h"

void AttachmentOperation::run() {
  while (const auto file = list_.take(*this)) move(*file);
  connection_.close();
}

TransferEnd::Result AttachmentOperation::ask(const TransferLogin& login, const QByteArray& request,
                                             Parser& answer, quint16 length, quint16 cmd) {
  const auto exchange = [&] {
    return connection_.write(request) ? hear(answer, length, cmd) : interruption();
  };
  if (connection_.isOpen() && userName_ == login.userName) {
    // That the server has hung up after the file before is no fault of this one.
    const auto result = exchange();
    if (result != TransferEnd::kCutOff || connection_.didTimeOut()) return result;
  }
  const auto result = loginAttachServer(login);
  return result == TransferEnd::kDone ? exchange() : result;
}

TransferEnd::Result AttachmentOperation::hear(Parser& answer, quint16 length, std::optional<quint16> cmd) {
  const auto bytes = connection_.readPacket({length});
  if (!bytes) return interruption();
  const bool isAnswer = !bytes->isEmpty() && answer.parseWithData(*bytes) && (!cmd || answer.cmd() == *cmd);
  return isAnswer ? TransferEnd::kDone : hangUp(TransferEnd::kNonsense);
}

TransferEnd::Result AttachmentOperation::loginAttachServer(const TransferLogin& login) {
  MessageAttachLogin record;
  record.message = Messagex::messageWithCMD(MessageAttachLogin::kCmd, login.declaredLength);
  record.verson = login.version;
  record.userName = userName_ = login.userName;
  record.password = login.password;
  record.sourceType = login.sourceType;
  record.systemType = login.systemType;
  if (!connect() || !connection_.write(packet(record, login))) return interruption();
  MessageAck answer;
  const auto result = hear(answer, 16, MessageAttachLogin::kAnswerCmd);
  return result == TransferEnd::kDone && answer.mAck != 0 ? hangUp(TransferEnd::kLoginRefused) : result;
}
