#include "platform/device/mail/mail.h"

#include "platform/device/counterparts.h"
#include "support/project_folders.h"
#include "support/test_certificate.h"

#include <QJsonDocument>
#include <QTcpServer>

namespace {

struct MailTo : testing::TestWithParam<const char*> {
  MailTo() {
    server.start("/usr/bin/python3", {project_folders::source() + "/tests/platform/device/smtp_server.py",
                                      mode, certificate.path, certificate.keyPath});
    relay.trustedCertificates = certificate.path;
    relay.ports = {{nextLine().trimmed().toUShort(), mode == "tls"}};
  }
  ~MailTo() override {
    server.kill();
    server.waitForFinished();
  }

  QByteArray nextLine() {
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return server.canReadLine(); }))
        << server.readAllStandardError().toStdString();
    return server.readLine();
  }
  std::optional<MailResult> send() {
    const auto result = std::make_shared<std::optional<MailResult>>();
    mail::send(letter, relay, [result](MailResult is) { *result = is; });
    EXPECT_TRUE(BuiltProgram::waitUntil([&] { return result->has_value(); }));
    return *result;
  }

  const QString mode = GetParam();
  TestCertificate certificate;
  QProcess server;
  MailRelay relay{.host = "127.0.0.1", .login = "a@example.com", .password = "p:@/ss", .connectSeconds = 50};
  Mail letter{.from = "a@example.com",
              .to = "b@example.com",
              .subject = "问题反馈(iPhone) 😀 in more than one word\r\nBcc: c"};
};

}  // namespace

TEST_P(MailTo, ARealServerArrivesWholeOrFailsWithItsReason) {
  QTcpServer closed;
  closed.listen(QHostAddress::LocalHost);
  relay.ports.insert(relay.ports.begin(), {closed.serverPort()});
  closed.close();
  const QByteArray log = QByteArray("\0\xff.\n", 4).repeated(5000);
  letter.attachments = {{"日志 \"1\".log", log}};
  for (const QString& text : {QString("第一行\r\n.\r\n..点"), QString(2000, u'长')}) {
    letter.text = text;
    ASSERT_EQ(send(), MailResult::kSent);
    const QJsonObject got = QJsonDocument::fromJson(nextLine()).object();
    EXPECT_EQ(got, (QJsonObject{{"isEncrypted", mode != "plain"},
                                {"envelope", QJsonArray{letter.from, letter.to}},
                                {"subject", letter.subject},
                                {"hasDateAndId", true},
                                {"text", text},
                                {"attachments", QJsonObject{{"日志 \"1\".log", QString(log.toHex())}}}}))
        << QJsonDocument(got).toJson().right(600).toStdString();
  }

  relay.password = "wrong";
  EXPECT_EQ(send(), MailResult::kLoginRefused);
  relay.trustedCertificates.clear();
  EXPECT_EQ(send(), mode == "plain" ? MailResult::kLoginRefused : MailResult::kUntrustedServer);

  QTcpServer silent;
  silent.listen(QHostAddress::LocalHost);
  relay.ports = {{silent.serverPort(), mode == "tls"}};
  relay.connectSeconds = 0.1;
  EXPECT_EQ(send(), MailResult::kNoConnection);
  letter.to += ">\r\nRCPT TO:<c@example.com";
  EXPECT_EQ(send(), MailResult::kFailed);
}

INSTANTIATE_TEST_SUITE_P(Mail, MailTo, testing::Values("plain", "starttls", "tls"),
                         [](const auto& info) { return info.param; });
