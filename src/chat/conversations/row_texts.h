#pragma once

#include <QString>

class BaseChat;
class Person;

// What the rows of all lists of conversations and items write in the same way. Main thread.
namespace row_texts {

// The hour of today, the date of any other day. Seconds since 2001.
QString time(double logTime);
QString nameWithRemark(const Person* person);
// "林悦(4人)".
QString nameWithCount(const QString& name, qint64 count);
// The beginning of a notice's text, without markup and as one line.
QString beginningOfNotice(const BaseChat& notice);

}  // namespace row_texts
