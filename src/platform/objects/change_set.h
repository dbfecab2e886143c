#pragma once

#include <QtGlobal>
#include <vector>

namespace objects {

struct Entity;
struct Field;

// What a save tells the main context: which rows to look at again, not their values. The main context reads
// them itself, at the moment it moves on to the new state of the file.
struct ChangeSet {
  struct Row {
    const Entity* root;
    qint64 key;
    quint64 changes;  // slots
    bool isInserted;
    bool isDeleted;
  };
  // A member that left a to-many relationship.
  struct Loss {
    const Entity* root;
    qint64 owner;
    const Field* field;
    qint64 member;
  };

  std::vector<Row> rows;
  std::vector<Loss> losses;

  bool isEmpty() const { return rows.empty(); }
  // Adds a later change. Afterwards each row stands once, ordered by entity and key: the oldest insert first.
  // One that has come and gone stands there, too: a list that was made in between has it.
  void add(ChangeSet&& later);
};

}  // namespace objects
