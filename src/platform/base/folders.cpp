#include "platform/base/folders.h"

#include <sys/stat.h>
#include <mutex>
#include <QDir>
#include <QStandardPaths>

namespace {

std::mutex mutex;
QString chosenHome;

QString existing(const QString& path) {
  if (!QDir(path).exists()) {
    QDir().mkpath(path);
    ::chmod(QFile::encodeName(path).constData(), 0700);
  }
  return path;
}

}  // namespace

QString folders::home() {
  std::lock_guard lock(mutex);
  if (chosenHome.isEmpty()) {
    chosenHome = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/YarrowenW";
  }
  return existing(chosenHome);
}

QString folders::documents() { return existing(home() + "/Documents"); }
QString folders::caches() { return existing(home() + "/Library/Caches"); }
QString folders::temporary() { return existing(caches() + "/tmp"); }
QString folders::conf() { return existing(home() + "/conf"); }

void folders::setHome(const QString& path) {
  std::lock_guard lock(mutex);
  chosenHome = QDir::cleanPath(QDir(path).absolutePath());
}
