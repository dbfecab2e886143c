#include "api/accountx.h"
#include "app/app_delegate.h"
#include "app/running_program.h"
#include "platform/base/folders.h"
#include "platform/base/quit_on_signals.h"
#include "platform/base/reachability.h"
#include "platform/base/site_settings.h"
#include "platform/base/user_defaults.h"
#include "platform/device/modules.h"
#include "platform/views/tree/screen.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <QApplication>
#include <QCommandLineParser>
#include <QFileInfo>
#include <QHostAddress>
#include <QMessageBox>
#include <QSessionManager>
#include <QUrl>

namespace {

void tell(const QString& warning) { std::fprintf(stderr, "%s\n", qUtf8Printable(warning)); }

void tellOfOtherComputer() {
  const QString text =
      QString("YarrowenW 已在电脑“%1”上打开，请先在那里退出。").arg(running_program::computer());
  QMessageBox notice(QMessageBox::Warning, {}, text);
  notice.addButton("确定", QMessageBox::AcceptRole);
  notice.exec();
}

// HOST:PORT, as the user could also enter it in the login settings.
void useRouteServer(const QString& server) {
  const QUrl address("//" + server);
  const QString host = address.host();
  // The address of a web page would be taken for a server named "http".
  const bool isServer = address.isValid() && !host.isEmpty() && address.path().size() <= 1;
  if (!isServer) return tell("This is no server, and left out: " + server);
  UserDefaults::standard().set(Accountx::kServerHost, host);
  UserDefaults::standard().set(Accountx::kServerPort, QString::number(address.port(80)));
  // This very machine can be reached without a network.
  if (host == "localhost" || QHostAddress(host).isLoopback()) Reachability::fix(NetworkKind::kWifi);
}

// A desktop that opens again what was open when its user left it would leave the options out. The server is
// remembered anyway.
void keepAtNextLogin(const QStringList& options) {
  QObject::connect(qApp, &QGuiApplication::saveStateRequest, [options](QSessionManager& session) {
    session.setRestartCommand(session.restartCommand() + options);
  });
}

int run(int argc, char** argv) {
  std::signal(SIGPIPE, SIG_IGN);  // a peer that has gone must not end the program
  const QList<QByteArray> words(argv + 1, argv + argc);
  if (words.contains("--help") || words.contains("-h"))
    qputenv("QT_QPA_PLATFORM", "offscreen");  // no display
  QApplication application(argc, argv);
  QApplication::setApplicationName("YarrowenW");
  QApplication::setApplicationDisplayName("YarrowenW");
  QApplication::setDesktopFileName("yarrowenw");  // on Wayland the window's icon is found by it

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
  const QCommandLineOption site("site", "Reads what the organisation supplies from this file.", "file");
  options.addOptions({home, server, site, noGuide});
  options.process(application);
  if (options.isSet(home)) {
    folders::setHome(options.value(home));
    keepAtNextLogin({"--home", folders::home()});
  }
  if (options.isSet(site)) {
    const QFileInfo file(options.value(site));
    if (!file.isReadable()) tell("This file can't be read: " + options.value(site));
    site_settings::setFile(options.value(site));
    keepAtNextLogin({"--site", file.absoluteFilePath()});
  }
  switch (running_program::start(options.positionalArguments())) {
    case running_program::Start::kFirst:
      break;
    case running_program::Start::kTaken:
      if (options.isSet(server)) tell("The program is running already and keeps its server.");
      return 0;
    case running_program::Start::kOutOfReach:
      tellOfOtherComputer();
      return 1;
  }
  if (options.isSet(server)) useRouteServer(options.value(server));

  modules::hold();
  quitOnSignals();
  AppDelegate& delegate = AppDelegate::shareDelegate();
  Screen screen;
  delegate.didFinishLaunching(!options.isSet(noGuide));
  for (const QString& address : options.positionalArguments()) delegate.handleOpenUrl(address);
  screen.show();
  running_program::answer([&](const QStringList& addresses) {
    screen.comeToFront();
    for (const QString& address : addresses) delegate.handleOpenUrl(address);
  });
  QObject::connect(&application, &QApplication::aboutToQuit, [&] {
    screen.hide();  // however it ends, screens keep their drafts as they do when the window is closed
    delegate.willTerminate();
  });
  return QApplication::exec();
}

}  // namespace

int main(int argc, char** argv) {
  const int result = run(argc, argv);
  // All is saved, but the sessions' threads may still be handling what came last. The destructors of statics
  // would take their tables from under them.
  std::fflush(nullptr);
  std::quick_exit(result);
}
