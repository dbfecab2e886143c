#pragma once

#include "service/people/organisation.h"
#include "service/sessions/session_server.h"

// The server that tells of new mail. Nobody gets any here.
class MailServer final : public SessionServer {
 public:
  MailServer(const Organisation& organisation, const QByteArray& passwordDigest);

 private:
  std::optional<quint32> judge(const QByteArray& packet, Login& login) override;
  QByteArray loginResult(quint32 code, const QString& securityCode) const override;
  // Its sessions have none.
  QString newSecurityCode() const override { return {}; }

  const Organisation& organisation_;
  const QByteArray passwordDigest_;
};
