#pragma once

#include <memory>
#include <QString>
#include <source_location>

// Lines about what the program does, for the people who mend it. Any thread. Log files travel with feedback:
// no password or its digest, no lock pattern, push token, login packet or message text belongs here.
//
//   logInfo("start");
//   logWarning(QString("Record cut off at %1 of %2").arg(offset).arg(size));

enum class LogLevel { kError, kWarning, kInfo, kVerbose };

struct LogEntry {
  LogLevel level;
  QString message;
  const char* file;  // without its folder
  QString function;  // its bare name
  unsigned line;
  double since1970;
};

class LogWriter {
 public:
  virtual ~LogWriter() = default;
  // Called from any thread, several at once.
  virtual void write(const LogEntry& entry) = 0;
};

// Everything logged goes to this writer. Before there is one, errors and warnings go to the standard error
// output and the rest nowhere.
void setLogWriter(std::shared_ptr<LogWriter> writer);

using LogPlace = std::source_location;
void logEntry(LogLevel level, const QString& message, const LogPlace& place);

inline void logError(const QString& message, const LogPlace& place = LogPlace::current()) {
  logEntry(LogLevel::kError, message, place);
}
inline void logWarning(const QString& message, const LogPlace& place = LogPlace::current()) {
  logEntry(LogLevel::kWarning, message, place);
}
inline void logInfo(const QString& message, const LogPlace& place = LogPlace::current()) {
  logEntry(LogLevel::kInfo, message, place);
}
inline void logVerbose(const QString& message, const LogPlace& place = LogPlace::current()) {
  logEntry(LogLevel::kVerbose, message, place);
}

// Makes the line of an entry.
class ThreadSafeFormatter {
 public:
  static QString format(const LogEntry& entry);
};
