#pragma once

#include <optional>
#include <QString>

// Dates as texts and in the calendar: Gregorian, in the device's time zone. A date is its seconds since 1970.
// Patterns are Unicode date patterns ("yyyy-MM-dd HH:mm"), words in them stand between single quotes. Any
// thread.
namespace dates {

inline const QString kFullFormat = "yyyy-MM-dd HH:mm:ss";

QString stringWithFormat(double since1970, const QString& pattern);
QString dateString(double since1970);
// None unless the whole text fits the pattern.
std::optional<double> dateFromString(const QString& text, const QString& pattern = kFullFormat);

bool isToday(double since1970);
// "20240305": equal texts mean the same day.
QString getFormatYearMonthDay(double since1970);
int getYear(double since1970);
int getMonth(double since1970);
int getDay(double since1970);
// The same time of day so many calendar days later, or earlier.
double dateAfterDay(double since1970, int days);

// Seconds since 1970 to seconds since 2001.
double timeSinceReferenceWithTimeSince1970(double seconds);
// The other way round, in spite of its name.
double timeSinceReferenceWithTimeSince2001(double seconds);

}  // namespace dates
