#include "platform/base/quit_on_signals.h"

#include <fcntl.h>
#include <unistd.h>
#include <csignal>
#include <QCoreApplication>
#include <QSocketNotifier>

namespace {

int signalPipe[2];

}  // namespace

void quitOnSignals() {
  if (pipe2(signalPipe, O_CLOEXEC | O_NONBLOCK) != 0) return;
  const auto* notifier = new QSocketNotifier(signalPipe[0], QSocketNotifier::Read, qApp);
  QObject::connect(notifier, &QSocketNotifier::activated, qApp, [] { QCoreApplication::exit(); });
  struct sigaction action {};
  action.sa_flags = int(SA_RESETHAND) | SA_RESTART;
  action.sa_handler = [](int) { [[maybe_unused]] const ssize_t written = write(signalPipe[1], "", 1); };
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaction(signal, &action, nullptr);
}
