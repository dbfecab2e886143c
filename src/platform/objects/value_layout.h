#pragma once

#include <cstddef>
#include <QList>
#include <vector>

class StoredObject;

namespace objects {

struct Field;

// The values of relationships.
struct ToOne {
  qint64 key = 0;
  StoredObject* object = nullptr;  // once it has been asked for
};
struct ToMany {
  bool isLoaded = false;
  QList<StoredObject*> members;
};

// How the values of an entity's fields lie in one block of memory. An object keeps them apart from itself, so
// that little stays of it when its row has gone: it then reads the defaults, which all of its kind share.
class ValueLayout {
 public:
  // Answers the field's offset. After the last one, makeDefaults().
  int add(const Field& field);
  void makeDefaults();

  // Never written.
  std::byte* defaults() const { return defaults_; }
  // A block that holds the defaults, and its end.
  std::byte* make() const;
  void release(std::byte* values) const;

 private:
  std::vector<std::pair<const Field*, int>> fields_;
  std::vector<int> texts_;  // offsets
  std::vector<int> lists_;
  int size_ = 0;
  std::byte* defaults_ = nullptr;
};

}  // namespace objects
