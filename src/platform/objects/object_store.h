#pragma once

#include "platform/objects/predicate.h"
#include "platform/objects/sort.h"

#include <functional>
#include <memory>
#include <QString>
#include <vector>

class ClosedStore;
class LiveList;
template <class T>
class LiveResults;
class ObjectContext;
class SaveContext;
namespace objects {
class Model;
}

// How a save ended. "Nothing to save" and "failed" both leave `saved` false; `error` tells them apart.
struct SaveResult {
  bool saved = false;
  QString error;

  bool isFailure() const { return !error.isNull(); }
  // Keeps the objects of the save alive.
  std::shared_ptr<SaveContext> context;
};

struct LiveOptions {
  // The first sort key, or what gives the same groups; its values are the sections' titles.
  const char* sectionKey = nullptr;
  // Bounds the first fetch only. Objects that come later join the list; of those left out, changes are told.
  int limit = 0;
};

// The rows of one account in one SQLite file. Any thread may save and read; the main context belongs to the
// main thread.
//
//   store.save([&](SaveContext& save) {
//     auto* person = save.first<Person>({"personId = %lld", id});
//     if (!person) person = save.create<Person>();
//     person->setName(name);
//   });
//
// A save runs its block on the calling thread, returns when the file has it, and is the only one meanwhile; a
// save inside a save joins it. Decode, match and compute before it. Only ids and plain values leave a block.
//
// What the blocks get stands in save_context.h and object_context.h, what live() gives in live_results.h.
class ObjectStore {
 public:
  using SaveBlock = std::function<void(SaveContext&)>;
  using Completion = std::function<void(const SaveResult&)>;

  explicit ObjectStore(const objects::Model& model);
  ~ObjectStore();

  // Opens the file, or makes it; missing tables and columns are added. A file that doesn't fit is left as it
  // is, and the error tells why. Closes the store that was open before. Any thread, but not inside a save.
  bool open(const QString& path, QString* error = nullptr);
  // Waits for running saves. The main context's objects then read as empty.
  void close();
  // The same without waiting for the disk, which a worker does. The next open() waits for that.
  void closeSoon();
  bool isOpen() const;
  QString path() const;

  // For screens, on the main thread.
  ObjectContext& main();
  // A list of the main context that stays up to date. Shared between screens.
  template <class T>
  std::shared_ptr<LiveResults<T>> live(const Predicate& predicate = {}, const Sort& sort = {},
                                       const LiveOptions& options = {}) {
    auto list = std::make_shared<LiveResults<T>>(*this, predicate, sort, options);
    list->fetch();
    return list;
  }

  // The completion runs on the main thread in every case, after the main context has taken the changes over.
  // When the main thread saves, the main context has them already when save() returns. A store that is closed
  // fails the save, and so does a block that throws: nothing of it is kept.
  SaveResult save(const SaveBlock& block, Completion completion = {});
  // Returns at once. Such saves run one after the other on a thread of the store's own; closing waits for
  // them.
  void saveLater(SaveBlock block, Completion completion = {});

  // For what the user changes on a screen, which doesn't wait until others have saved: objects of the main
  // context show these attributes at once, whatever comes meanwhile. After the save, and before its
  // completion, they show what is stored, which is the former value again when it failed. Queries go by what
  // is stored. Main thread.
  struct Shown {
    const StoredObject* object;
    const char* key;
    StoredValue value;
  };
  void showAndSaveLater(const std::vector<Shown>& shown, SaveBlock block, Completion completion = {});

  // Gives a worker the committed rows as they are at this moment.
  void read(const std::function<void(ObjectContext&)>& block);

  // Changes very many rows at once, with the store closed to everyone: reads find nothing, saves wait. Opens
  // the store again whatever happens. See closed_store.h.
  bool runClosed(const std::function<void(ClosedStore&)>& block, QString* error = nullptr);

  // Counts the openings. Work that may come late, such as the handlers of a session, remembers the one it
  // belongs to and does everything under an OpeningScope: once another account's store is open, its saves and
  // reads do nothing.
  quint32 opening() const;
  class OpeningScope {
   public:
    explicit OpeningScope(quint32 opening);
    ~OpeningScope();
    OpeningScope(const OpeningScope&) = delete;
    OpeningScope& operator=(const OpeningScope&) = delete;

   private:
    quint32 outer_;
  };

 private:
  friend class LiveList;
  std::shared_ptr<class MainContext> mainContext() const;
  struct Private;
  std::shared_ptr<Private> d;
};

// The main context's object for an object of a save, in the save's completion. Main thread.
template <class T>
T* inMain(const T* object) {
  return object ? object->context().main().take(object) : nullptr;
}
