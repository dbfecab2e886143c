#pragma once

#include "service/people/directory_desk.h"
#include "service/web/http_server.h"

// The web side of accounts: binds mobile numbers and mail addresses, and changes names. It sends no SMS and
// no mail; it tells what it would have sent.
class AccountDesk {
 public:
  AccountDesk(HttpServer& http, const Organisation& organisation, DirectoryDesk& directory,
              const QByteArray& passwordDigest);

  static constexpr char kSalt[] = "yun$han-Account#2024!";

  struct Message {
    QString to;
    QString secret;  // the code of an SMS, the link of a mail
  };
  std::function<void(const Message&)> didSend;
  QList<Message> sent;

 private:
  using Form = QMap<QString, QString>;
  using Person = Organisation::Person;
  struct Awaited {
    QString name;  // the number or address
    QString secret;
  };

  HttpServer::Response answer(const HttpServer::Request& request);
  const Person* signer(const QByteArray& body, const Form& form) const;
  // The reason of a refusal; empty after success.
  QString act(const QString& action, Person person, const Form& form);
  HttpServer::Response verify(const QString& token);
  void send(const Message& message);

  HttpServer& http_;
  const Organisation& organisation_;
  DirectoryDesk& directory_;
  const QByteArray passwordDigest_;
  std::map<quint32, Awaited> codes_, mails_;  // by person
};
