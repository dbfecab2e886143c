#include "service/accounts/feedback_mailbox.h"

#include <QTcpServer>
#include <QTcpSocket>

FeedbackMailbox::FeedbackMailbox() = default;
FeedbackMailbox::~FeedbackMailbox() = default;

quint16 FeedbackMailbox::port() {
  if (server_) return server_->serverPort();
  server_ = std::make_unique<QTcpServer>();
  QObject::connect(server_.get(), &QTcpServer::newConnection, [this] {
    while (QTcpSocket* socket = server_->nextPendingConnection()) {
      QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
      QObject::connect(socket, &QTcpSocket::readyRead, socket,
                       [this, socket, talk = std::make_shared<Talk>()] {
                         while (socket->canReadLine()) {
                           if (const QByteArray said = answer(*talk, socket->readLine()); !said.isEmpty())
                             socket->write(said + "\r\n");
                         }
                       });
      socket->write("220 yunshan.example ESMTP\r\n");
    }
  });
  server_->listen(QHostAddress::LocalHost);
  return server_->serverPort();
}

QByteArray FeedbackMailbox::answer(Talk& talk, const QByteArray& line) {
  if (talk.state == Talk::kData && line != ".\r\n") {
    talk.mail.data += line.startsWith('.') ? line.mid(1) : line;
    return {};
  }
  switch (std::exchange(talk.state, Talk::kCommands)) {
    case Talk::kData:
      mails.append(std::exchange(talk.mail, {}));
      if (didReceive) didReceive(mails.last());
      return "250 Taken";
    case Talk::kLogin:
      talk.isKnown = QByteArray::fromBase64(line).split('\0').mid(1) == QByteArrayList{kSender, kPassword};
      return talk.isKnown ? "235 Welcome" : "535 Unknown";
    case Talk::kCommands:
      break;
  }
  const QByteArray command = line.left(4).toUpper();
  if (command == "EHLO") return "250-yunshan.example\r\n250-8BITMIME\r\n250 AUTH PLAIN";
  if (command == "QUIT") return "221 Bye";
  if (command == "AUTH") {
    talk.state = Talk::kLogin;
    const QByteArray login = line.trimmed().split(' ').value(2);
    return login.isEmpty() ? "334 " : answer(talk, login);
  }
  if (!talk.isKnown) return "530 Log in first";
  if (command == "RCPT") talk.mail.recipient = line.split('<').last().split('>').first();
  if (command != "DATA") return "250 OK";
  talk.state = Talk::kData;
  return "354 Go on";
}
