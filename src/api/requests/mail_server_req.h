#pragma once

#include "api/requests/session_req.h"

// Requests to the mail server, which tells of new mail.
class MailServerReq : public SessionReq<MailServerReq, kMServerContext> {
 public:
  void login(const QString& login, const QString& password, const QString& host, quint16 port,
             quint16 version, quint16 sourceType, const QString& deviceID, const QString& deviceToken,
             bool clearSendList);
  void toBackGround();
  void toFront();
  // Only accounts with such a server have a session to end.
  void logout();
};
