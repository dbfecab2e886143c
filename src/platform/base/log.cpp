#include "platform/base/log.h"

#include "platform/base/clock.h"

#include <unistd.h>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <QDateTime>
#include <string_view>

namespace {

std::mutex writerMutex;
std::shared_ptr<LogWriter>& currentWriter() {
  static auto* writer = new std::shared_ptr<LogWriter>;  // threads may log until the very end
  return *writer;
}

// "void Screen::show(int)::<lambda()>" is the function "show".
QString bareName(std::string_view function) {
  function = function.substr(0, function.find(" [with "));
  // The parameters begin at the first bracket that follows a name: "(anonymous namespace)::" doesn't.
  for (size_t bracket = function.find('('); bracket != std::string_view::npos;
       bracket = function.find('(', bracket + 1)) {
    if (function.substr(bracket).starts_with("(anonymous namespace)")) continue;
    function = function.substr(0, bracket);
    break;
  }
  const size_t start = function.find_last_of(": *&");
  if (start != std::string_view::npos) function = function.substr(start + 1);
  return QString::fromLatin1(function.data(), qsizetype(function.size()));
}

const char* tagOf(LogLevel level) {
  switch (level) {
    case LogLevel::kError:
      return "[ERROR] ";
    case LogLevel::kWarning:
      return "[WARN] ";
    case LogLevel::kInfo:
      return "[INFO] ";
    case LogLevel::kVerbose:
      break;
  }
  return "[VERBOSE] ";
}

}  // namespace

void setLogWriter(std::shared_ptr<LogWriter> writer) {
  std::lock_guard lock(writerMutex);
  currentWriter().swap(writer);
}

void logEntry(LogLevel level, const QString& message, const LogPlace& place) {
  std::shared_ptr<LogWriter> writer;
  {
    std::lock_guard lock(writerMutex);
    writer = currentWriter();
  }
  if (!writer && level > LogLevel::kWarning) return;
  const char* slash = std::strrchr(place.file_name(), '/');
  const LogEntry entry{level,
                       message,
                       slash ? slash + 1 : place.file_name(),
                       bareName(place.function_name()),
                       place.line(),
                       Clock::shared().since1970()};
  if (writer) {
    writer->write(entry);
  } else {
    std::fprintf(stderr, "%s\n", ThreadSafeFormatter::format(entry).toUtf8().constData());
  }
}

QString ThreadSafeFormatter::format(const LogEntry& entry) {
  const QDateTime time = QDateTime::fromMSecsSinceEpoch(qRound64(entry.since1970 * 1000));
  QString line = QString::number(::getpid());
  line += ' ' + time.toString(u"yyyy/MM/dd HH:mm:ss:zzz") + ' ';
  line += QLatin1String(tagOf(entry.level)) + QLatin1String(entry.file) + " | " + entry.function + " @ ";
  line += QString::number(entry.line) + " |  " + entry.message;
  return line;
}
