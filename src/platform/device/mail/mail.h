#pragma once

#include <functional>
#include <QByteArray>
#include <QString>
#include <vector>

struct Mail {
  struct Attachment {
    QString name;
    QByteArray data;
    QString contentType = "application/octet-stream";
  };

  QString from, to;  // bare addresses
  QString subject;
  QString text;
  std::vector<Attachment> attachments;
};

struct MailRelay {
  struct Port {
    quint16 number;
    bool isTls = false;  // from the first byte; the others change to it when the server offers that
  };

  QString host;
  QString login, password;
  std::vector<Port> ports{{25}, {465, true}, {587}};  // tried in turn until one answers
  double connectSeconds = 8;                          // for each
  QString trustedCertificates;                        // a file, in place of the system's
};

enum class MailResult { kSent, kNoConnection, kUntrustedServer, kLoginRefused, kFailed };

namespace mail {

// Sends it by SMTP, off the main thread. The completion comes once, on the main queue.
void send(const Mail& mail, const MailRelay& relay, std::function<void(MailResult)> completion);

}  // namespace mail
