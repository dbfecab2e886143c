#include "platform/device/mail/mail.h"
#include "support/built_program.h"
#include "support/fuzzer.h"

#include <gtest/gtest.h>

#include <sys/socket.h>

#include <QTcpServer>
#include <QTcpSocket>

TEST(AnyMailRelay, EndsTheSendingOnceAndOnlyAcceptanceCountsAsSent) {
  const QByteArray sound =
      "220 relay\r\n250-relay\r\n250 AUTH PLAIN LOGIN\r\n334 \r\n235 ok\r\n250 ok\r\n250 ok\r\n354 go\r\n250 "
      "kept\r\n";
  Fuzzer fuzzer;
  QByteArray answers;
  QTcpServer relay;
  ASSERT_TRUE(relay.listen(QHostAddress::LocalHost));
  QObject::connect(&relay, &QTcpServer::newConnection, [&] {
    QTcpSocket* client = relay.nextPendingConnection();
    QObject::connect(client, &QTcpSocket::disconnected, client, &QObject::deleteLater);
    client->write(answers);
    client->flush();
    ::shutdown(int(client->socketDescriptor()), SHUT_WR);  // says no more, but goes on listening
  });
  for (int round = 0; round < Fuzzer::rounds(30); ++round) {
    answers =
        round == 0 ? sound : fuzzer.damaged(sound, {"250-STARTTLS\r\n", "550 ", "\r\n", "CRAM-MD5 ", "-"});
    QList<MailResult> results;
    mail::send({.from = "a@yunshan.example", .to = "b@yunshan.example", .text = "好"},
               {.host = "127.0.0.1", .login = "a", .password = "b", .ports = {{relay.serverPort()}}},
               [&](MailResult result) { results.append(result); });
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return !results.isEmpty(); })) << answers.toStdString();
    ASSERT_EQ(results.size(), 1);
    if (results[0] == MailResult::kSent) EXPECT_TRUE(answers.contains("354")) << answers.toStdString();
  }
}
