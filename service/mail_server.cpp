#include "service/mail_server.h"

#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/m_server_login.h"
#include "protocol/codec/records/message_ack.h"

namespace {

MessageAck acknowledgement(quint16 cmd, quint32 code) {
  MessageAck result;
  result.setCmd(cmd);
  result.mAck = code;
  return result;
}

}  // namespace

MailServer::MailServer(const Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::mailServer()),
      organisation_(organisation),
      passwordDigest_(passwordDigest) {
  // To the background, to the front, and away.
  for (const quint16 cmd : {16, 18, 21}) {
    answer<BareHeader>(cmd, [cmd](const Request& from, const BareHeader&) {
      from.session.push(acknowledgement(quint16(cmd + 1), 1));
    });
  }
}

std::optional<quint32> MailServer::judge(const QByteArray& packet, Login& login) {
  MServerLogin request;
  if (!request.parseWithData(packet)) return std::nullopt;
  const auto* person = organisation_.personWithAccount(request.mUsername);
  if (!person || request.mPassword.toLatin1() != passwordDigest_) return 0;
  login = {person->id, request.mLoginId, request.divice_id, request.mSourcetype};
  return 1;
}

QByteArray MailServer::loginResult(quint32 code, const QString&) const {
  return acknowledgement(11, code).toData();
}
