#include "service/app_server.h"

#include "protocol/codec/records/app_login.h"
#include "protocol/codec/records/app_login_result.h"

AppServer::AppServer(const Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::appServer()),
      organisation_(organisation),
      passwordDigest_(passwordDigest) {}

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
