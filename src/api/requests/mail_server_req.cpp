#include "api/requests/mail_server_req.h"

#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/m_server_login.h"

void MailServerReq::login(const QString& login, const QString& password, const QString& host, quint16 port,
                          quint16 version, quint16 sourceType, const QString& deviceID,
                          const QString& deviceToken, bool clearSendList) {
  MServerLogin record;
  record.mUsername = login;
  record.mPassword = password.toLower();
  record.mVersion = version;
  record.mType = 2;
  record.mSourcetype = sourceType;
  record.mLoginId = newLoginId();
  record.divice_token = deviceToken;
  record.divice_id = deviceID;
  logIn(10, record, host, port, clearSendList);
}

void MailServerReq::toBackGround() { send(16, BareHeader()); }
void MailServerReq::toFront() { send(18, BareHeader()); }

void MailServerReq::logout() {
  if (SessionContext::isExist(kMServerContext)) send(21, BareHeader());
}
