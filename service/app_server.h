#pragma once

#include "service/people/organisation.h"
#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"

// The server for the feed and the announcements.
class AppServer final : public SessionServer {
 public:
  AppServer(const Organisation& organisation, const QByteArray& passwordDigest);

 private:
  std::optional<quint32> judge(const QByteArray& packet, Login& login) override;
  QByteArray loginResult(quint32 code, const QString& securityCode) const override;
  void confirm(const Request& from, quint16 cmd, quint32 transid, quint32 sid);

  const Organisation& organisation_;
  const QByteArray passwordDigest_;
  ServerTime changes_;
};
