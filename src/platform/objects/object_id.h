#pragma once

#include <functional>
#include <QHashFunctions>
#include <QString>

// Names one row of one opening of a store. It may cross threads and outlive everything: when the store has
// been closed meanwhile, or the row deleted, looking it up finds nothing. Keys are never given out twice.
class ObjectId {
 public:
  ObjectId() = default;
  ObjectId(quint32 opening, int root, qint64 key) : opening_(opening), root_(root), key_(key) {}

  bool isNull() const { return key_ == 0; }
  quint32 opening() const { return opening_; }
  // The position in the model of the entity at the top of the row's tree.
  int root() const { return root_; }
  qint64 key() const { return key_; }
  // A text that serves as a key of dictionaries.
  QString uri() const;
  static ObjectId fromUri(const QString& uri);

  friend bool operator==(const ObjectId&, const ObjectId&) = default;
  friend size_t qHash(const ObjectId& id, size_t seed = 0) {
    return qHashMulti(seed, id.opening_, id.root_, id.key_);
  }

 private:
  quint32 opening_ = 0;
  qint32 root_ = 0;
  qint64 key_ = 0;
};
