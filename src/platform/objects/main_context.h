#pragma once

#include "platform/objects/change_set.h"
#include "platform/objects/database.h"
#include "platform/objects/object_context.h"
#include "platform/objects/object_store.h"

#include <mutex>
#include <QHash>
#include <vector>

class LiveList;

// The main thread's view. It reads one state of the file until it takes over the saves that were committed
// since, all at once: what it finds, what its objects hold and what its lists show always belong together.
class MainContext final : public ObjectContext {
 public:
  MainContext();
  ~MainContext() override;

  // Main thread.
  void attach(std::shared_ptr<objects::Opening> opening);
  // Its objects read as empty from then on.
  void detach();
  // Moves on to the newest state: objects, their hooks, then the lists.
  void merge();
  // Whether there is nothing to merge.
  bool isNewest();
  // Reads on from the file alone, so that the log can begin anew. Only while nobody writes, and once the file
  // has all of the log; false when there is something to merge first.
  bool leaveLog();

  // Any thread. Commits and notes the changes in one step, so that no reader sees one without the other.
  bool commit(Database& writer, objects::ChangeSet changes, const objects::Opening& opening);

  // Objects that show what a save under way will store. Each stands once for each of its changes.
  using Ahead = std::vector<std::pair<StoredObject*, const objects::Field*>>;
  Ahead showAhead(const std::vector<ObjectStore::Shown>& shown);
  void showStored(const Ahead& ahead);

  // For lists, which know keys: the row's object, or one that reads as gone when a save that the list has yet
  // to report has deleted it.
  StoredObject* objectAt(const objects::Entity& entity, qint64 key);
  void loadSome(const objects::Entity& entity, const QList<qint64>& keys);

  void add(LiveList* list);
  void forget(LiveList* list);

 private:
  friend class LiveList;

  static void turnGone(StoredObject& object);
  void refresh(const objects::ChangeSet& changes);
  void tell(const Ahead& changed);
  void report();
  // Begins to read the newest state.
  void moveOn();
  void begin();

  Database connection_;
  std::vector<LiveList*> lists_;
  objects::ChangeSet unreported_;
  bool isReporting_ = false;
  QHash<Ahead::value_type, int> ahead_;  // how many changes are under way

  std::mutex mutex_;
  objects::ChangeSet committed_;                // guarded
  const objects::Opening* attached_ = nullptr;  // guarded
};
