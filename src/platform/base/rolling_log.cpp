#include "platform/base/rolling_log.h"

#include "platform/base/clock.h"

#include <algorithm>
#include <QDateTime>
#include <QDir>

namespace {

const QString kNameFormat = "yyyy-MM-dd HH-mm-ss-zzz'.log'";  // in UTC, which never steps back an hour

QStringList oldestFirst(const QString& folder) {
  return QDir(folder).entryList({"*.log"}, QDir::Files, QDir::Name);
}

}  // namespace

RollingLog::RollingLog(const QString& folder, const Limits& limits) : folder_(folder), limits_(limits) {
  QDir().mkpath(folder_);
  continueNewest();
}

void RollingLog::continueNewest() {
  const QStringList names = oldestFirst(folder_);
  if (names.isEmpty()) return;
  QDateTime start = QDateTime::fromString(names.last(), kNameFormat);
  if (!start.isValid()) return;
  start.setTimeSpec(Qt::UTC);
  startedAt_ = double(start.toMSecsSinceEpoch()) / 1000;
  file_.setFileName(folder_ + '/' + names.last());
  file_.open(QIODevice::Append | QIODevice::Unbuffered);
}

void RollingLog::write(const LogEntry& entry) {
  QByteArray line = ThreadSafeFormatter::format(entry).toUtf8();
  line.truncate(qsizetype(limits_.bytes) - 1);
  line += '\n';
  std::lock_guard lock(mutex_);
  if (!file_.isOpen() || entry.since1970 - startedAt_ >= limits_.seconds ||
      file_.size() + line.size() > limits_.bytes) {
    roll(entry.since1970);
  }
  file_.write(line);
}

void RollingLog::roll(double now) {
  file_.close();
  // Later than the file before, even when the user has set the time back.
  startedAt_ = std::max(now, startedAt_ + 0.001);
  const QDateTime start = QDateTime::fromMSecsSinceEpoch(qRound64(startedAt_ * 1000), Qt::UTC);
  file_.setFileName(folder_ + '/' + start.toString(kNameFormat));
  file_.open(QIODevice::Append | QIODevice::Unbuffered);
  QStringList names = oldestFirst(folder_);
  while (names.size() > limits_.files) QFile::remove(folder_ + '/' + names.takeFirst());
}
