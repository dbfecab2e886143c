#pragma once

#include "service/people/organisation.h"
#include "service/sessions/session_server.h"

// The server that tells of new mail, at once or at the next login.
class MailServer final : public SessionServer {
 public:
  MailServer(const Organisation& organisation, const QByteArray& passwordDigest);

  struct Mail {
    QString sid, sender, title, text;
    bool isTold = false;
  };
  void deliver(quint32 personId, const QString& sender, const QString& title, const QString& text);
  QList<Mail> mailOf(quint32 personId) const { return mail_.value(personId); }

 private:
  void signedIn(ClientSession& session) override;
  std::optional<quint32> judge(const QByteArray& packet, Login& login) override;
  QByteArray loginResult(quint32 code, const QString& securityCode) const override;
  // Its sessions have none.
  QString newSecurityCode() const override { return {}; }

  const Organisation& organisation_;
  const QByteArray passwordDigest_;
  QMap<quint32, QList<Mail>> mail_;
};
