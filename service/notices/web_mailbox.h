#pragma once

#include "service/web/http_server.h"

class MailServer;
class Organisation;

// The web mail: hands out keys for one login each, checks password code and sum, and shows the mail.
class WebMailbox {
 public:
  static constexpr char kSalt[] = "loopback-mail-secret";

  WebMailbox(HttpServer& http, const Organisation& organisation, const MailServer& mail,
             const QByteArray& passwordDigest);

 private:
  HttpServer::Response logIn(const HttpServer::Request& request);
  HttpServer::Response page(const QString& ticket, const QString& mailSid) const;

  const Organisation& organisation_;
  const MailServer& mail_;
  const QByteArray passwordDigest_;
  QMap<QString, QString> keys_;     // by id, until they are used
  QMap<QString, quint32> tickets_;  // of those who are signed in
  int lastKey_ = 0;
};
