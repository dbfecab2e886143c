#include "service/app_server.h"

#include "protocol/codec/records/app_login.h"
#include "protocol/codec/records/app_login_result.h"
#include "protocol/codec/records/bare_header.h"

AppServer::AppServer(const Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::appServer()), organisation_(organisation), passwordDigest_(passwordDigest) {
  // There are no announcements, no receipts, and nothing has been read.
  answer<BareHeader>(32007, [](const Request& from, const BareHeader&) {
    for (const quint16 cmd : {32008, 32012, 32020}) from.session.push(cmd, QByteArray(4, '\0'));
  });
}

void AppServer::signedIn(ClientSession& session) { feed_.signedIn(session); }

std::optional<quint32> AppServer::judge(const QByteArray& packet, Login& login) {
  AppLogin request;
  if (!request.parseWithData(packet)) return std::nullopt;
  const auto* person = organisation_.personWithAccount(request.mUsername);
  if (!person || request.mPassword.toLatin1() != passwordDigest_) return 0;
  login = {person->id, request.mLoginId, request.divice_id, request.mSourcetype};
  return 1;
}

QByteArray AppServer::loginResult(quint32 code, const QString& securityCode) const {
  AppLoginResult result;
  result.setCmd(30003);
  result.mAck = code;
  result.securityCode = securityCode;
  return result.toData();
}
