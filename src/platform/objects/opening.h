#pragma once

#include "platform/objects/database.h"
#include "platform/objects/entity.h"

#include <memory>
#include <mutex>
#include <QByteArray>
#include <QHash>
#include <QSet>
#include <QString>
#include <unordered_map>
#include <vector>

namespace objects {

// A store file while it is open: its connections, and how the model's entities lie in it. The layout doesn't
// change after opening, so any thread may read it.
struct Opening {
  // Opens or makes the file, and adds what the model has and the file lacks. Null when the file doesn't fit;
  // the error then says why, and the file is as it was.
  static std::shared_ptr<Opening> open(const Model& model, const QString& path, quint32 number,
                                       QString* error);

  const Model& model;
  const QString path;
  const quint32 number;
  int mark = 0;  // that the file bears while its layout fits the model

  // The columns that hold an entity and all its heirs, as "t0.Z_PK, t0.Z_ENT, ...".
  struct Layout {
    struct Column {
      const Field* field;
      int position;
    };
    QByteArray columns;
    std::vector<std::vector<Column>> columnsOfEntity;  // by the index of the row's own entity
  };
  std::vector<Layout> layouts;  // by entity index
  std::vector<int> numbers;     // Z_ENT by entity index
  QHash<int, const Entity*> byNumber;
  std::vector<QByteArray> inserts;  // by entity index

  // Where the members of a to-many relationship stand: `owner` and `member` are columns of `table`.
  struct Link {
    QByteArray table;
    QByteArray owner;
    QByteArray member;
    bool isJoinTable;     // of its own; else the members' table, with the way back in `owner`
    QByteArray entities;  // there: " AND %.Z_ENT IN (...)" where other entities share the column, else empty
  };
  std::unordered_map<const Field*, Link> links;
  QSet<QByteArray> indexedColumns;  // "ZPERSON.ZPERSONID": those that an index begins with

  // " IN (3,4)" or " = 3" for the entity and its heirs; empty when the whole table is meant.
  QByteArray entityCondition(const Entity& entity) const;

  // Only for who holds the writer.
  Database writer;
  // A key that no row had before. It stays taken when the save fails.
  qint64 nextKey(const Entity& root);
  // Any thread.
  bool isNew(const Entity& root, qint64 key) const { return key > keys_[root.index].atOpening; }
  void forgetReservedKeys();

  // Connections for read blocks.
  std::unique_ptr<Database> borrowReader();
  void giveBack(std::unique_ptr<Database> reader);
  // Lets go of the file, also while somebody still holds objects of it.
  void close();

 private:
  Opening(const Model& model, const QString& path, quint32 number)
      : model(model), path(path), number(number) {}
  friend class SchemaBuilder;

  struct Keys {
    qint64 atOpening = 0;
    qint64 last = 0;
    qint64 reserved = 0;
  };
  std::vector<Keys> keys_;
  std::mutex mutex_;  // guards the next two
  std::vector<std::unique_ptr<Database>> readers_;
  bool isClosed_ = false;
};

}  // namespace objects
