#include "api/router.h"
#include "app/app_test.h"
#include "protocol/session/session_context.h"
#include "support/print_qt.h"
#include "support/project_folders.h"

#include <QFile>
#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

class Handlers : public AppTest {
 protected:
  // The names in that table of commands to which no service of the running program answers.
  static QStringList unanswered(const QString& table, const QString& session) {
    QFile file(project_folders::source() + "/src/protocol/session/dispatch/" + table);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    const QString code = QString::fromUtf8(file.readAll());
    const auto services = SessionContext::contextWithIdentifier(session).serviceProxy();
    QStringList names;
    for (const auto& entry : QRegularExpression(R"re(\{\d+, "([\w:]+)"\})re").globalMatch(code)) {
      if (!services || !services->handlerFor(entry.captured(1))) names << entry.captured(1);
    }
    return names;
  }
};

// A misspelt name, or a service that nobody has entered, loses packets that the server takes for delivered.
TEST_F(Handlers, OnlyPacketsThatAskForNothingGoUnanswered) {
  signIn("linyue");
  EXPECT_EQ(unanswered("ws_recv_operation_factory.cpp", kWServerContext),
            (QStringList{"handleGroupSetLevel:",               // a bare acknowledgement
                         "handleSingleMediaInvite:recvTime:",  // there are no calls
                         "handleSingleMediaAnswer:recvTime:",
                         "handleTempFriendResult:",       // changes nothing
                         "handleGetLocationMessage:"}));  // the place comes with the synchronisation
  EXPECT_EQ(unanswered("app_operation_factory.cpp", kAppServerContext),
            QStringList{"handleAfficheSetReadAck:"});
  EXPECT_EQ(unanswered("mail_operation_factory.cpp", kMServerContext), QStringList());
}

TEST_F(Handlers, ARouteWithoutAScreenIsFoundAndLeadsNowhere) {
  signIn("linyue");
  ASSERT_EQ(registrations::missing(), QStringList());
  const QScopedValueRollback route(router::openAbout);
  router::openAbout.with({});
  EXPECT_EQ(registrations::missing().filter("router.h:").size(), 1);
  const QStringList before = phone.texts();
  router::openAbout();
  phone.advance(1);
  EXPECT_EQ(phone.texts(), before);
}

}  // namespace
