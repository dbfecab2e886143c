#pragma once

#include <functional>
#include <memory>
#include <QList>
#include <QString>
#include <string_view>

struct LiveOptions;
class ObjectStore;
class Predicate;
class Queue;
class Sort;
class StoredObject;
namespace objects {
struct ChangeSet;
struct Entity;
}  // namespace objects

// One object's part in a change of a list. The old index counts in the list as it was before the whole
// change, the new one as it is after it.
struct ListChange {
  enum Kind { kInsert = 1, kDelete = 2, kMove = 3, kUpdate = 4 };  // a move may have changed values as well

  Kind kind;
  StoredObject* object;  // of a deleted row: reads as empty, its id still stands
  int oldIndex = -1;
  int newIndex = -1;  // both are -1 for an update of an object beyond the list's limit
  quint64 changes = 0;
  qint64 key = 0;
  bool isNew = false;  // an insert of an object that didn't exist before; others only belong to the list now

  // Whether the field has changed: change.isChanged("state").
  bool isChanged(std::string_view key) const;
};

struct SectionChange {
  ListChange::Kind kind;  // insert or delete
  QString title;
  int index;  // old one of a deleted, new one of an inserted section
};

// All calls come on the main thread, after the list has taken the whole change over: inserts oldest first.
struct LiveResultsDelegate {
  std::function<void()> willChangeContent;
  std::function<void(const SectionChange&)> didChangeSection;
  std::function<void(const ListChange&)> didChangeObject;
  std::function<void()> didChangeContent;
};

// A list of the main context that follows every save. It changes only while it reports; what is saved
// meanwhile is reported afterwards.
class LiveList : public std::enable_shared_from_this<LiveList> {
 public:
  struct Section {
    QString title;
    int first;
    int count;
  };

  LiveList(ObjectStore& store, const objects::Entity& entity, const Predicate& predicate, const Sort& sort,
           const LiveOptions& options);
  ~LiveList();
  LiveList(const LiveList&) = delete;
  LiveList& operator=(const LiveList&) = delete;

  // One at a time; whoever shows the list takes it over, or sets an empty one.
  std::weak_ptr<LiveResultsDelegate> delegate;

  // Takes effect with the next fetch().
  void setPredicate(const Predicate& predicate);
  const Predicate& predicate() const;
  const Sort& sort() const;
  const objects::Entity& entity() const;
  // Reads the list anew, without telling the delegate. Until the first fetch it is empty and follows nothing.
  void fetch();
  bool isFetched() const;
  // The first fetch of a long list that will be wanted soon, on a worker. A fetch() meanwhile takes its
  // place.
  void fetchLater(Queue& worker);

  int count() const;
  bool isEmpty() const { return count() == 0; }
  // Null beyond the end.
  StoredObject* objectAt(int index) const;
  // -1 when it is not in the list. The object may come from any context.
  int indexOf(const StoredObject* object) const;
  // Without a section key always one, with an empty title.
  const QList<Section>& sections() const;

 private:
  friend class MainContext;
  // The main context has moved on.
  void update(const objects::ChangeSet& changes);
  // The store was opened or closed.
  void reload();
  void tell(std::vector<ListChange> changes);

  struct Private;
  std::unique_ptr<Private> d;
};

template <class T>
class LiveResults final : public LiveList {
 public:
  LiveResults(ObjectStore& store, const Predicate& predicate, const Sort& sort, const LiveOptions& options)
      : LiveList(store, *T::entityOfClass, predicate, sort, options) {}

  T* at(int index) const { return static_cast<T*>(objectAt(index)); }
  T* at(int section, int row) const {
    return section >= 0 && section < sections().size() && row >= 0 && row < sections()[section].count
               ? at(sections()[section].first + row)
               : nullptr;
  }
  QList<T*> objects() const {
    QList<T*> list;
    for (int i = 0; i < count(); ++i) list.append(at(i));
    return list;
  }
};
