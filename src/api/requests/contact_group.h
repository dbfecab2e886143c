#pragma once

#include <QList>
#include <QString>

class Person;

// A contact group as it will be when the server has accepted all that is under way. Every request about one
// carries the whole group, so each has to build on this: what is stored would undo the one before.
struct ContactGroup {
  quint32 id = 0;  // 0 when the server doesn't know it
  quint32 chatId = 0;
  quint32 clientTime = 0;
  quint32 orderId = 0;
  QString name;
  QList<quint32> members;

  // Any thread.
  static ContactGroup withId(quint32 groupId);
  // Main thread.
  QList<Person*> persons() const;
};
