#include "utilities/dates.h"

#include "platform/base/clock.h"

#include <unicode/smpdtfmt.h>
#include <map>
#include <memory>
#include <QDateTime>

namespace {

icu::UnicodeString unicodeOf(const QString& text) {
  return {reinterpret_cast<const char16_t*>(text.utf16()), int32_t(text.size())};
}

// A formatter is no thing for several threads and takes long to make, so each thread keeps its own. The fixed
// locale keeps a 12-hour setting or a Buddhist calendar out of what gets stored and sent. It has no time zone
// of its own: the name of the system's one can be out of date or a rule, such as "CST-8".
icu::SimpleDateFormat& formatter(const QString& pattern) {
  thread_local std::map<QString, std::unique_ptr<icu::SimpleDateFormat>> formatters;
  std::unique_ptr<icu::SimpleDateFormat>& format = formatters[pattern];
  if (!format) {
    UErrorCode status = U_ZERO_ERROR;
    format = std::make_unique<icu::SimpleDateFormat>(unicodeOf(pattern), icu::Locale("en_US_POSIX"), status);
    format->setLenient(false);
    format->setTimeZone(*icu::TimeZone::getGMT());
  }
  return *format;
}

QDateTime local(double since1970) { return QDateTime::fromMSecsSinceEpoch(qRound64(since1970 * 1000)); }

}  // namespace

QString dates::stringWithFormat(double since1970, const QString& pattern) {
  icu::UnicodeString text;
  formatter(pattern).format(UDate((since1970 + local(since1970).offsetFromUtc()) * 1000), text);
  return QString::fromUtf16(text.getBuffer(), text.length());
}

QString dates::dateString(double since1970) { return stringWithFormat(since1970, kFullFormat); }

std::optional<double> dates::dateFromString(const QString& text, const QString& pattern) {
  const icu::UnicodeString input = unicodeOf(text);
  icu::ParsePosition position(0);
  const UDate date = formatter(pattern).parse(input, position);
  if (text.isEmpty() || position.getErrorIndex() >= 0 || position.getIndex() != input.length())
    return std::nullopt;
  const QDateTime shown = QDateTime::fromMSecsSinceEpoch(qint64(date), Qt::UTC);
  return double(QDateTime(shown.date(), shown.time()).toMSecsSinceEpoch()) / 1000;
}

bool dates::isToday(double since1970) { return local(since1970).date() == Clock::shared().now().date(); }

QString dates::getFormatYearMonthDay(double since1970) {
  return local(since1970).date().toString(u"yyyyMMdd");
}

int dates::getYear(double since1970) { return local(since1970).date().year(); }
int dates::getMonth(double since1970) { return local(since1970).date().month(); }
int dates::getDay(double since1970) { return local(since1970).date().day(); }

double dates::dateAfterDay(double since1970, int days) {
  return double(local(since1970).addDays(days).toMSecsSinceEpoch()) / 1000;
}

double dates::timeSinceReferenceWithTimeSince1970(double seconds) { return seconds - kSecondsFrom1970To2001; }
double dates::timeSinceReferenceWithTimeSince2001(double seconds) { return seconds + kSecondsFrom1970To2001; }
