#pragma once

#include <functional>
#include <memory>
#include <QList>
#include <QString>

class QTcpServer;

// The makers' mailbox: as much of an SMTP server as feedback needs, with one account, at a real port of
// 127.0.0.1. Lives on the main thread and needs its event loop.
class FeedbackMailbox {
 public:
  static constexpr char kSender[] = "client@yunshan.example";
  static constexpr char kPassword[] = "Fb-2024#k";
  static constexpr char kRecipient[] = "support@yunshan.example";

  FeedbackMailbox();
  ~FeedbackMailbox();

  // Begins to listen at a free port unless it listens already.
  quint16 port();

  struct Mail {
    QByteArray recipient;
    QByteArray data;  // header and body, as they were meant
  };
  std::function<void(const Mail&)> didReceive;
  QList<Mail> mails;

 private:
  struct Talk {
    enum { kCommands, kLogin, kData } state = kCommands;
    bool isKnown = false;
    Mail mail;
  };
  // Empty when the line wants no answer.
  QByteArray answer(Talk& talk, const QByteArray& line);

  std::unique_ptr<QTcpServer> server_;
};
