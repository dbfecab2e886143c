#include "api/accountx.h"
#include "app/app_delegate.h"
#include "platform/base/folders.h"
#include "platform/base/reachability.h"
#include "platform/base/user_defaults.h"
#include "platform/views/screen.h"

#include <csignal>
#include <QApplication>
#include <QCommandLineParser>
#include <QHostAddress>

namespace {

// HOST:PORT, as the user could also enter it in the login settings.
void useRouteServer(const QString& server) {
  const QString host = server.section(':', 0, 0);
  UserDefaults::standard().set(Accountx::kServerHost, host);
  UserDefaults::standard().set(Accountx::kServerPort, server.section(':', 1, 1));
  // This very machine can be reached without a network.
  if (host == "localhost" || QHostAddress(host).isLoopback()) Reachability::fix(NetworkKind::kWifi);
}

}  // namespace

int main(int argc, char** argv) {
  std::signal(SIGPIPE, SIG_IGN);  // a peer that has gone must not end the program
  QApplication application(argc, argv);
  QApplication::setApplicationName("YarrowenW");
  QApplication::setApplicationDisplayName("YarrowenW");

  QCommandLineParser options;
  options.setApplicationDescription("A messenger for the people of an organisation.");
  options.addHelpOption();
  options.addPositionalArgument("address", "Opens the card of a person: yarrowenw://person?ACCOUNT&ID",
                                "[address]");
  const QCommandLineOption home("home", "Keeps all data in this folder.", "folder");
  const QCommandLineOption server("server", "Asks this route server for the servers of accounts.",
                                  "host:port");
  const QCommandLineOption noGuide("no-guide",
                                   "Leaves out the pages that introduce the program on its first start.");
  options.addOptions({home, server, noGuide});
  options.process(application);
  if (options.isSet(home)) folders::setHome(options.value(home));
  if (options.isSet(server)) useRouteServer(options.value(server));

  AppDelegate& delegate = AppDelegate::shareDelegate();
  Screen screen;
  delegate.didFinishLaunching(!options.isSet(noGuide));
  for (const QString& address : options.positionalArguments()) delegate.handleOpenUrl(address);
  screen.show();
  QObject::connect(&application, &QApplication::aboutToQuit, [&delegate] { delegate.willTerminate(); });
  return QApplication::exec();
}
