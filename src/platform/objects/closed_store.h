#pragma once

#include "platform/objects/object_context.h"

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

// Changes very many rows of a store that is closed to everyone else, see ObjectStore::runClosed(). Each verb
// is one statement and makes no objects: no hook runs, and no delete rule. What has pointed to a deleted row
// points to nothing.
//
//   store.remove(store.rows<SingleChatDetail, Affiche>({"logTime < %@", date}));
//   store.removeLost(store.rows<FileTranslation>(), "chat");
class ClosedStore final : private ObjectContext {
 public:
  using Block = std::function<void(ClosedStore&)>;

  explicit ClosedStore(std::shared_ptr<objects::Opening> layout);
  ~ClosedStore() override;
  // For a file that no ObjectStore has open. Null when it can't be opened as a store of this model.
  static std::shared_ptr<ClosedStore> open(const objects::Model& model, const QString& path);
  // Looks through the whole file for what a disk or a power cut has broken. One that can't be read isn't
  // damaged.
  static bool isDamaged(const QString& path);

  // Runs the block in one transaction, on the calling thread; one block at a time. When a verb fails or the
  // block throws, the verbs that follow do nothing and the file stays as it was.
  bool run(const Block& block, QString* error = nullptr);

  using ObjectContext::distinct;
  using ObjectContext::maximum;
  using ObjectContext::minimum;

  // What a verb speaks of: the rows of one entity or of several that share a table, heirs included, that meet
  // a condition.
  struct Rows {
    std::vector<const objects::Entity*> entities;
    Predicate condition;
  };
  template <class... T>
  static Rows rows(const Predicate& condition = {}) {
    return {{T::entityOfClass...}, condition};
  }
  using Values = std::vector<std::pair<const char*, StoredValue>>;

  // Their places in many-to-many relationships go with them.
  void remove(const Rows& rows);
  // Only those whose relationship leads to a row that has gone.
  void removeLost(const Rows& rows, const char* toOne);
  // Only those that no relationship leads to.
  void removeUnheld(const Rows& rows);
  // Nothing empties a relationship, also a many-to-many one.
  void set(const Rows& rows, const Values& values);
  // Makes a row of T for each of them, with their values in the fields of these names and with the others
  // given here.
  template <class T>
  void copy(const Rows& rows, const std::vector<const char*>& keys, const Values& values) {
    copy(*T::entityOfClass, rows, keys, values);
  }

 private:
  struct Selection;
  Selection select(const Rows& rows, const QByteArray& columns = "t0.Z_PK");
  void copy(const objects::Entity& to, const Rows& rows, const std::vector<const char*>& keys,
            const Values& values);

  std::mutex mutex_;
  const std::unique_ptr<Database> connection_;
};
