#include "support/built_program.h"

#include "support/project_folders.h"

#include <csignal>
#include <QDeadlineTimer>
#include <QDir>
#include <QEventLoop>
#include <QTimer>

BuiltProgram::~BuiltProgram() {
  process_.kill();
  process_.waitForFinished();
}

bool BuiltProgram::waitUntil(const std::function<bool()>& condition) {
  for (const QDeadlineTimer deadline(60'000); !condition();) {
    if (deadline.hasExpired()) return false;
    QEventLoop loop;
    QTimer::singleShot(10, &loop, &QEventLoop::quit);
    loop.exec();
  }
  return true;
}

void BuiltProgram::start(const QString& path, const QStringList& arguments) {
  process_.setProcessChannelMode(QProcess::ForwardedErrorChannel);
  process_.start(QDir(project_folders::build()).filePath(path), arguments);
  process_.waitForStarted();
}

bool BuiltProgram::end(int signal) {
  if (!hasEnded()) kill(pid_t(process_.processId()), signal);
  return waitUntil([this] { return hasEnded(); }) && process_.exitStatus() == QProcess::NormalExit &&
         process_.exitCode() == 0;
}

bool BuiltProgram::hasLoaded(const QString& library) const {
  QFile maps(QString("/proc/%1/maps").arg(process_.processId()));
  return maps.open(QIODevice::ReadOnly) && maps.readAll().contains(library.toUtf8());
}

std::optional<QString> BuiltProgram::nextLine() {
  const bool isOver = waitUntil([this] { return process_.canReadLine() || hasEnded(); });
  if (!isOver || !process_.canReadLine()) return std::nullopt;
  return QString::fromUtf8(process_.readLine());
}
