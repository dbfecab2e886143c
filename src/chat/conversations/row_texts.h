#pragma once

#include <QString>

class BaseChat;
class GroupChat;
class Label;
class Person;

// What the rows of all lists of conversations and items write in the same way. Main thread.
namespace row_texts {

// The hour of today, the date of any other day. Seconds since 2001.
QString time(double logTime);
// That of a conversation or item. When the latest message, or a broadcast, hasn't left, that is said instead.
void showTime(const BaseChat& chat, Label& label);
QString nameWithRemark(const Person* person);
// "林悦(4人)".
QString nameWithCount(const QString& name, qint64 count);
// Who began it, and how many they are.
QString nameOfGroup(const GroupChat& group);
// An item's title, or who has sent a broadcast and to how many.
QString headingOfNotice(const BaseChat& item);
// The beginning of an item's text, as one line and without markup.
QString beginningOfNotice(const BaseChat& item);

}  // namespace row_texts
