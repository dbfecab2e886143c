#include "platform/base/quit_on_signals.h"
#include "service/feed/feed_history.h"
#include "service/files/passing_folder.h"
#include "service/messages/sample_messages.h"
#include "service/sessions/service_sockets.h"
#include "service/site_values.h"

#include <QCommandLineParser>
#include <QCoreApplication>

#include <cstdio>

// The servers of a small company on this machine, for trying the client. Ends with Ctrl-C; what happened is
// forgotten then.
int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  QCommandLineParser options;
  options.setApplicationDescription("Servers of a small company on this machine, to try the client with.");
  options.addHelpOption();
  const QCommandLineOption port("port", "Listens at this port and the three after it.", "port",
                                QString::number(LoopbackService::kPort));
  const QCommandLineOption password("password", "Everybody's password.", "text", LoopbackService::kPassword);
  const QCommandLineOption people("people", "Makes it a large company with that many people.", "number", "0");
  const QCommandLineOption site("site", "Writes the site settings for its clients into this file.", "file");
  const QCommandLineOption serverMode(
      "server-mode", "1: a company's own servers. 2: people sign up themselves.", "number", "1");
  const QCommandLineOption mode("mode", "1: everybody is a contact. 2: only friends and the client team are.",
                                "number", "1");
  const QCommandLineOption loginAnswer(
      "login-answer", "What every right login is answered with; 1 is welcome.", "number", "1");
  const QCommandLineOption media(
      "media", "Colleagues send more than texts, and a picture and a film from here.", "folder");
  options.addOptions({media, port, password, people, site, serverMode, mode, loginAnswer});
  options.process(application);

  quitOnSignals();
  passing_folder::removeAbandoned();
  LoopbackService service(options.value(port).toUShort(), "127.0.0.1", options.value(password));
  service.organisation.serverMode = options.value(serverMode).toUInt();
  service.organisation.mode = options.value(mode).toUInt();
  constexpr quint32 kClientTeam = 103;
  if (service.organisation.mode == 2) service.organisation.granted = {kClientTeam};
  service.im.loginAnswer = options.value(loginAnswer).toUInt();
  service.givePortraits();
  std::optional<SampleMessages> samples;
  if (options.isSet(media)) samples.emplace(service, options.value(media)).teachColleague();
  service.tellHistory([&] {
    if (samples) samples->tellHistory();
  });
  // One of them is at his computer too.
  service.im.settings().signInComputer(
      service.organisation.personWithAccount(QString("zhangwei@") + Organisation::kDomain)->id);
  tellFeedHistory(service);
  constexpr int kInDepartment = 20;
  const int count = options.value(people).toInt();
  service.organisation.grow(count / kInDepartment, count);

  const ServiceSockets sockets(service);
  if (sockets.takenPort() != 0) {
    std::fprintf(stderr, "Port %d is taken.\n", sockets.takenPort());
    return 1;
  }

  if (options.isSet(site) && !site_settings::write(options.value(site), siteValuesOf(service))) {
    std::fprintf(stderr, "%s can't be written.\n", qPrintable(options.value(site)));
    return 1;
  }

  std::printf("Route server 127.0.0.1:%d\nSign in, each with the password %s:\n", service.routePort(),
              qPrintable(options.value(password)));
  for (const char* account : {"chenmo", "linyue", "suqing", "zhangwei"}) {
    const auto* person =
        service.organisation.personWithAccount(QString("%1@%2").arg(account, Organisation::kDomain));
    std::printf("  %-26s %s\n", qPrintable(person->account), qPrintable(person->name));
  }
  std::fflush(stdout);
  service.accounts.didSend = [](const AccountDesk::Message& message) {
    std::printf("To %s: %s\n", qPrintable(message.to), qPrintable(message.secret));
    std::fflush(stdout);
  };
  service.feedback.didReceive = [](const FeedbackMailbox::Mail& mail) {
    std::printf("Feedback for %s, %lld bytes\n", mail.recipient.constData(), mail.data.size());
    std::fflush(stdout);
  };
  return application.exec();
}
