#include "platform/objects/live_results.h"

#include "platform/base/delegate.h"
#include "platform/base/main_queue.h"
#include "platform/objects/main_context.h"
#include "platform/objects/object_store.h"
#include "platform/objects/opening.h"
#include "platform/objects/query_writer.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <QSet>

using objects::ChangeSet;
using objects::Entity;

bool ListChange::isChanged(std::string_view key) const {
  auto* field = object->entity().field(key);
  return field && changes >> field->slot & 1;
}

namespace {

struct Row {
  qint64 key;
  std::vector<StoredValue> values;  // of the sort keys, and the section's title behind them
  quint64 changes = 0;
};
using RowPointer = std::unique_ptr<Row>;

}  // namespace

struct LiveList::Private {
  std::shared_ptr<MainContext> main;
  const Entity& entity;
  Predicate predicate;
  Sort sort;
  QByteArray sectionKey;
  int limit;
  ObjectStore& store;
  bool isFetched = false;
  bool isCutOff = false;  // something couldn't be read: the next report looks at all rows
  // While a worker reads the list: what has changed since it was asked to.
  std::shared_ptr<ChangeSet> missed = {};

  std::vector<RowPointer> rows;  // in the list's order
  QHash<qint64, Row*> byKey;
  QList<Section> sections;

  // The query, as text, and what it depends on.
  QByteArray columns, from, condition, order;
  std::vector<StoredValue> arguments;
  quint64 ownFields = 0;
  QSet<const Entity*> otherRoots;

  bool isBefore(const Row& a, const Row& b) const {
    for (int i = 0; i < sort.keys().size(); ++i) {
      if (int difference = objects::order(a.values[i], b.values[i])) {
        return sort.keys()[i].isAscending ? difference < 0 : difference > 0;
      }
    }
    return sort.isAscendingAtEnd() ? a.key < b.key : a.key > b.key;
  }

  auto before() const {
    return [this](const RowPointer& a, const RowPointer& b) { return isBefore(*a, *b); };
  }

  int indexOf(const Row& row) const {
    auto place = std::lower_bound(rows.begin(), rows.end(), row,
                                  [this](const RowPointer& a, const Row& b) { return isBefore(*a, b); });
    return int(place - rows.begin());
  }

  void prepare() {
    objects::QueryWriter writer(*main->opening_, entity);
    columns = "SELECT t0.Z_PK";
    for (auto& key : sort.keys()) columns += ", " + writer.column(key.path);
    if (!sectionKey.isEmpty()) columns += ", " + writer.column(sectionKey);
    condition = writer.where(predicate);
    order = writer.orderBy(sort);
    from = writer.from();
    arguments = writer.arguments;
    ownFields = writer.ownFields();
    otherRoots = writer.otherRoots();
  }

  std::vector<RowPointer> read(const QByteArray& sql, const std::vector<StoredValue>& bound) {
    std::vector<RowPointer> found;
    int width = int(sort.keys().size()) + !sectionKey.isEmpty();
    auto result = main->connection_.query(sql, bound);
    while (result.next()) {
      auto row = std::make_unique<Row>();
      row->key = result.integer(0);
      row->values.reserve(width);
      for (int i = 1; i <= width; ++i) row->values.push_back(result.value(i));
      found.push_back(std::move(row));
    }
    isCutOff |= main->connection_.hasFailed();
    return found;
  }

  std::vector<RowPointer> readAll() {
    if (!main->opening_) return {};
    prepare();
    auto bound = arguments;
    if (limit > 0) bound.push_back(limit);
    return read(columns + from + " WHERE " + condition + order + (limit > 0 ? " LIMIT ?" : ""), bound);
  }

  // Those of the given rows that belong to the list.
  std::vector<RowPointer> readSome(const std::vector<qint64>& keys) {
    std::vector<StoredValue> bound;
    bound.reserve(arguments.size() + 1);
    QByteArray sql = columns;
    if (keys.size() == 1) {
      sql += from + " WHERE t0.Z_PK = ? AND ";
      bound.push_back(keys.front());
    } else {
      // From the keys to the rows: an index that serves the condition could lead through the whole list.
      sql += QByteArray(from).replace(" FROM ", " FROM json_each(?) changed CROSS JOIN ") +
             " WHERE t0.Z_PK = changed.value AND ";
      QByteArray json;
      for (qint64 key : keys) json += (json.isEmpty() ? "[" : ",") + QByteArray::number(key);
      bound.push_back(QString::fromLatin1(json + ']'));
    }
    bound.insert(bound.end(), arguments.begin(), arguments.end());
    return read(sql + "(" + condition + ")", bound);
  }

  void set(std::vector<RowPointer> fresh) {
    rows = std::move(fresh);
    byKey.clear();
    byKey.reserve(qsizetype(rows.size()));
    for (auto& row : rows) byKey.insert(row->key, row.get());
    findSections();
  }

  void findSections() {
    if (sectionKey.isEmpty()) {
      sections = {{QString(), 0, int(rows.size())}};
      return;
    }
    sections.clear();
    for (int i = 0; i < int(rows.size()); ++i) {
      QString title = rows[i]->values.back().text();
      if (sections.isEmpty() || sections.last().title != title) sections.append({title, i, 0});
      ++sections.last().count;
    }
  }

  void check() {
#ifndef NDEBUG
    constexpr size_t kMostRows = 2000;
    if (limit > 0 || rows.size() > kMostRows || !main->unreported_.isEmpty() || !main->opening_) return;
    auto fresh = readAll();
    bool isSame = std::equal(fresh.begin(), fresh.end(), rows.begin(), rows.end(),
                             [](auto& a, auto& b) { return a->key == b->key && a->values == b->values; });
    if (isSame) return;
    std::fprintf(stderr, "A live list of %s differs from a fresh fetch.\n", entity.name);
    std::abort();
#endif
  }

  std::vector<ListChange> apply(std::vector<RowPointer> fresh, std::vector<Row*> leaving,
                                const ChangeSet& changes);
};

LiveList::LiveList(ObjectStore& store, const Entity& entity, const Predicate& predicate, const Sort& sort,
                   const LiveOptions& options)
    : d(new Private{store.mainContext(), entity, predicate, sort, options.sectionKey, options.limit, store}) {
  d->main->add(this);
}

LiveList::~LiveList() { d->main->forget(this); }

void LiveList::setPredicate(const Predicate& predicate) {
  d->predicate = predicate;
  d->missed.reset();
}
const Predicate& LiveList::predicate() const { return d->predicate; }

const Sort& LiveList::sort() const { return d->sort; }
const Entity& LiveList::entity() const { return d->entity; }
bool LiveList::isFetched() const { return d->isFetched; }

void LiveList::fetch() {
  d->missed.reset();
  d->isFetched = true;
  d->set(d->readAll());
}

void LiveList::fetchLater(Queue& worker) {
  if (d->isFetched || d->missed || d->limit > 0) return;
  d->missed = std::make_shared<ChangeSet>();
  QList<QByteArray> keys{"self"};
  for (auto& key : d->sort.keys()) keys.append(key.path);
  if (!d->sectionKey.isEmpty()) keys.append(d->sectionKey);
  // It stands in for the list on the worker.
  const std::shared_ptr<Private> read(
      new Private{nullptr, d->entity, d->predicate, d->sort, d->sectionKey, 0, d->store});
  const auto take = [weak = weak_from_this(), asked = std::weak_ptr(d->missed), read] {
    const auto self = weak.lock();
    if (!self) return;
    Private& list = *self->d;
    list.main->merge();  // from here on the main context is at least as new as what was read
    if (asked.expired() || !list.main->opening_) return;
    const ChangeSet missed = std::move(*std::exchange(list.missed, nullptr));
    list.isFetched = true;
    list.prepare();
    list.rows = std::move(read->rows);
    list.byKey = std::move(read->byKey);
    list.sections = read->sections;
    const auto listening = std::exchange(self->delegate, {});
    self->update(missed);
    self->delegate = listening;
  };
  worker.async([read, keys, take] {
    std::vector<RowPointer> rows;
    read->store.read([&](ObjectContext& context) {
      for (const auto& values : context.distinctRows(read->entity, keys, read->predicate, {}, 0)) {
        rows.push_back(
            std::make_unique<Row>(Row{values.first().integer(), {values.begin() + 1, values.end()}}));
      }
    });
    std::sort(rows.begin(), rows.end(), read->before());
    read->set(std::move(rows));
    runOnMain(take);
  });
}

int LiveList::count() const { return int(d->rows.size()); }
const QList<LiveList::Section>& LiveList::sections() const { return d->sections; }

StoredObject* LiveList::objectAt(int index) const {
  return index < 0 || index >= count() ? nullptr : d->main->objectAt(d->entity, d->rows[index]->key);
}

int LiveList::indexOf(const StoredObject* object) const {
  if (!object || object->entity().root != d->entity.root) return -1;
  Row* row = d->byKey.value(object->objectID().key());
  return row ? d->indexOf(*row) : -1;
}

// Puts the fresh rows into the list in place of their former selves, and takes the leaving ones out.
std::vector<ListChange> LiveList::Private::apply(std::vector<RowPointer> fresh, std::vector<Row*> leaving,
                                                 const ChangeSet& changes) {
  auto changesOf = [&](qint64 key) -> const ChangeSet::Row* {
    auto place = std::lower_bound(
        changes.rows.begin(), changes.rows.end(), std::pair(entity.root->index, key),
        [](auto& row, auto& wanted) { return std::pair(row.root->index, row.key) < wanted; });
    bool isFound = place != changes.rows.end() && place->root == entity.root && place->key == key;
    return isFound ? &*place : nullptr;
  };

  std::vector<ListChange> deletes, inserts, moves, updates;
  QSet<const Row*> leavingRows;
  std::vector<RowPointer> coming;
  std::vector<int> holes;  // where rows leave or move away
  bool changesSection = false;
  for (auto* row : leaving) {
    int index = indexOf(*row);
    deletes.push_back({ListChange::kDelete, nullptr, index, -1, 0, row->key});
    holes.push_back(index);
    leavingRows.insert(row);
  }
  for (auto& row : fresh) {
    auto* change = changesOf(row->key);
    row->changes = change ? change->changes : 0;
    Row* former = byKey.value(row->key);
    if (!former) {
      bool isBeyondLimit = limit > 0 && change && !change->isInserted && !(change->changes & ownFields);
      if (isBeyondLimit) {
        updates.push_back({ListChange::kUpdate, nullptr, -1, -1, row->changes, row->key});
        continue;
      }
      const bool isNew = change && change->isInserted;
      inserts.push_back({ListChange::kInsert, nullptr, -1, 0, row->changes, row->key, isNew});
      coming.push_back(std::move(row));
    } else if (former->values == row->values) {
      if (row->changes)
        updates.push_back({ListChange::kUpdate, nullptr, indexOf(*former), 0, row->changes, row->key});
    } else {
      int index = indexOf(*former);
      changesSection |= !sectionKey.isEmpty() && former->values.back() != row->values.back();
      moves.push_back({ListChange::kMove, nullptr, index, 0, row->changes, row->key});
      holes.push_back(index);
      leavingRows.insert(former);
      coming.push_back(std::move(row));
    }
  }

  if (holes.size() == 1) {
    byKey.remove(rows[holes.front()]->key);
    rows.erase(rows.begin() + holes.front());
  } else if (!holes.empty()) {
    std::erase_if(rows, [&](const RowPointer& row) {
      if (!leavingRows.contains(row.get())) return false;
      byKey.remove(row->key);
      return true;
    });
  }
  for (auto& row : coming) byKey.insert(row->key, row.get());
  if (coming.size() == 1) {
    auto place = rows.begin() + indexOf(*coming.front());
    rows.insert(place, std::move(coming.front()));
  } else if (!coming.empty()) {
    std::sort(coming.begin(), coming.end(), before());
    auto middle = rows.insert(rows.end(), std::make_move_iterator(coming.begin()),
                              std::make_move_iterator(coming.end()));
    std::inplace_merge(rows.begin(), middle, rows.end(), before());
  }

  std::sort(inserts.begin(), inserts.end(), [](auto& a, auto& b) { return a.key < b.key; });
  for (auto* list : {&inserts, &moves, &updates}) {
    for (auto& change : *list) {
      Row* row = byKey.value(change.key);
      if (row) change.newIndex = indexOf(*row);
    }
  }
  // One row that got other sort values but stays between its neighbours has merely changed.
  if (moves.size() == 1 && deletes.empty() && inserts.empty() && moves[0].oldIndex == moves[0].newIndex &&
      !changesSection) {
    moves[0].kind = ListChange::kUpdate;
  }
  std::vector<ListChange> all = std::move(deletes);
  for (auto* list : {&inserts, &moves, &updates}) all.insert(all.end(), list->begin(), list->end());
  return all;
}

void LiveList::update(const ChangeSet& changes) {
  if (d->missed) d->missed->add(ChangeSet(changes));
  if (!d->main->opening_ || !d->isFetched) return;
  auto self = weak_from_this().lock();  // a delegate may let go of the list
  bool mustReadAll = std::exchange(d->isCutOff, false);
  std::vector<qint64> keys;
  for (auto& row : changes.rows) {
    mustReadAll |= d->otherRoots.contains(row.root);
    if (row.root == d->entity.root) keys.push_back(row.key);
  }
  if (keys.empty() && !mustReadAll) return;
  if (mustReadAll && d->limit > 0) {
    // The first fetch was bounded, the list since then is not: only its own rows are looked at again.
    QSet<qint64> all(keys.begin(), keys.end());
    for (auto& row : d->rows) all.insert(row->key);
    keys.assign(all.begin(), all.end());
    mustReadAll = false;
  }

  std::vector<RowPointer> fresh = mustReadAll ? d->readAll() : d->readSome(keys);
  std::vector<Row*> leaving;
  QSet<qint64> staying;
  if (mustReadAll || keys.size() > 1) {
    for (auto& row : fresh) staying.insert(row->key);
  } else if (!fresh.empty()) {
    staying.insert(fresh.front()->key);
  }
  if (mustReadAll) {
    for (auto& row : d->rows) {
      if (!staying.contains(row->key)) leaving.push_back(row.get());
    }
  } else {
    for (qint64 key : keys) {
      Row* row = staying.contains(key) ? nullptr : d->byKey.value(key);
      if (row) leaving.push_back(row);
    }
  }
  tell(d->apply(std::move(fresh), std::move(leaving), changes));
  d->check();
}

void LiveList::reload() {
  d->missed.reset();
  if (!d->isFetched) return;
  auto self = weak_from_this().lock();
  std::vector<Row*> leaving;
  for (auto& row : d->rows) leaving.push_back(row.get());
  auto changes = d->apply({}, std::move(leaving), {});
  auto inserts = d->apply(d->readAll(), {}, {});
  changes.insert(changes.end(), inserts.begin(), inserts.end());
  tell(changes);
}

void LiveList::tell(std::vector<ListChange> changes) {
  if (changes.empty()) return;
  QList<Section> before = d->sections;
  d->findSections();
  ask(delegate, &LiveResultsDelegate::willChangeContent);
  if (!d->sectionKey.isEmpty()) {
    auto report = [&](ListChange::Kind kind, const QList<Section>& sections, const QList<Section>& others) {
      QSet<QString> titles;
      for (auto& section : others) titles.insert(section.title);
      for (int i = 0; i < sections.size(); ++i) {
        if (titles.contains(sections[i].title)) continue;
        ask(delegate, &LiveResultsDelegate::didChangeSection, SectionChange{kind, sections[i].title, i});
      }
    };
    const QList<Section> after = d->sections;
    report(ListChange::kDelete, before, after);
    report(ListChange::kInsert, after, before);
  }
  // Most delegates only reload their table: then no object need be made for a row that is not on the screen.
  if (auto listening = delegate.lock(); listening && listening->didChangeObject) {
    if (changes.size() > 1) {
      QList<qint64> keys;
      for (auto& change : changes) keys.append(change.key);
      d->main->loadSome(d->entity, keys);
    }
    for (auto& change : changes) {
      change.object = d->main->objectAt(d->entity, change.key);
      ask(delegate, &LiveResultsDelegate::didChangeObject, change);
    }
  }
  ask(delegate, &LiveResultsDelegate::didChangeContent);
}
