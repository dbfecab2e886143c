#pragma once

#include "platform/base/log.h"

#include <mutex>
#include <QFile>

// The log as files in one folder: a new one when the present one is a day old or full, the oldest removed.
// Their names carry the time of their start, so name order is time order. A line is with the system when
// write() returns, so a crash loses none.
class RollingLog final : public LogWriter {
 public:
  struct Limits {
    double seconds = 86400;
    qint64 bytes = 1048576;
    int files = 7;
  };

  explicit RollingLog(const QString& folder) : RollingLog(folder, Limits()) {}
  RollingLog(const QString& folder, const Limits& limits);
  void write(const LogEntry& entry) override;

 private:
  void continueNewest();
  void roll(double now);

  const QString folder_;
  const Limits limits_;
  std::mutex mutex_;
  QFile file_;
  double startedAt_ = 0;
};
