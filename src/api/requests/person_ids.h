#pragma once

#include "directory/person.h"

// People as requests name them; 0 stands for nobody.
inline quint32 idOf(const Person* person) { return person ? quint32(person->personId()) : 0; }

inline QList<quint32> idsOf(const QList<Person*>& persons) {
  QList<quint32> ids;
  for (const Person* person : persons) ids.append(idOf(person));
  return ids;
}

// As contact groups list their members: with commas between them.
inline QList<quint32> idsOf(const QString& text) {
  QList<quint32> ids;
  for (const auto& piece : text.split(',')) {
    if (const quint32 id = piece.trimmed().toUInt()) ids.append(id);
  }
  return ids;
}
