#include "platform/objects/main_context.h"

#include "platform/objects/live_results.h"
#include "platform/objects/opening.h"
#include "platform/objects/store_watch.h"

#include <algorithm>

using objects::ChangeSet;
using objects::Entity;
using objects::Field;

namespace {

// The delegate of one list may let go of another.
void forEachList(const std::vector<LiveList*>& lists, const std::function<void(LiveList&)>& visit) {
  for (auto* list : std::vector<LiveList*>(lists)) {
    if (std::find(lists.begin(), lists.end(), list) != lists.end()) visit(*list);
  }
}

}  // namespace

MainContext::MainContext() { isMain_ = true; }
MainContext::~MainContext() = default;

void MainContext::attach(std::shared_ptr<objects::Opening> opening) {
  opening_ = std::move(opening);
  connection_.open(opening_->path, false);
  database_ = &connection_;
  {
    std::lock_guard lock(mutex_);
    committed_ = {};
    attached_ = opening_.get();
    begin();
  }
  forEachList(lists_, [](LiveList& list) { list.reload(); });
}

void MainContext::detach() {
  {
    std::lock_guard lock(mutex_);
    committed_ = {};
    attached_ = nullptr;
  }
  unreported_ = {};
  ahead_.clear();
  database_ = nullptr;
  connection_.close();
  for (auto& object : owned_) {
    if (!object->isGone_) turnGone(*object);
  }
  objects_ = {};
  opening_.reset();
  forEachList(lists_, [](LiveList& list) { list.reload(); });
}

void MainContext::turnGone(StoredObject& object) {
  object.isGone_ = true;
  object.beEmpty(*object.entity_);
  object.didTurnGone();
}

void MainContext::moveOn() {
  connection_.run("COMMIT");
  begin();
}

void MainContext::begin() {
  connection_.clearError();
  connection_.run("BEGIN");
  connection_.query("SELECT 1 FROM Z_PRIMARYKEY LIMIT 1").next();  // the state is chosen by the first read
}

bool MainContext::commit(Database& writer, ChangeSet changes, const objects::Opening& opening) {
  std::lock_guard lock(mutex_);
  if (!writer.run("COMMIT")) return false;
  if (attached_ == &opening) committed_.add(std::move(changes));
  return true;
}

void MainContext::merge() {
  if (!database_) return;
  ChangeSet changes;
  {
    std::lock_guard lock(mutex_);
    if (committed_.isEmpty()) return;
    std::swap(changes, committed_);
    moveOn();
  }
  refresh(changes);
  unreported_.add(std::move(changes));
  report();
}

bool MainContext::isNewest() {
  std::lock_guard lock(mutex_);
  return database_ && committed_.isEmpty();
}

bool MainContext::leaveLog() {
  if (!isNewest()) return false;
  moveOn();
  return true;
}

// Looks at the changed rows again whose objects somebody may hold.
void MainContext::refresh(const ChangeSet& changes) {
  struct Hook {
    StoredObject* object;
    quint64 changes;
  };
  std::vector<Hook> hooks;
  for (auto& row : changes.rows) {
    StoredObject* object = known(*row.root, row.key);
    if (!object || object->isGone_) continue;
    if (row.isDeleted) {
      turnGone(*object);
      continue;
    }
    auto& own = *object->entity_;
    auto& layout = opening_->layouts[own.index];
    auto rows = connection_.query("SELECT " + layout.columns + " FROM " + own.table + " t0 WHERE t0.Z_PK = ?",
                                  {row.key});
    if (!rows.next()) continue;
    quint64 changed = 0;
    for (auto& column : layout.columnsOfEntity[own.index]) {
      if (ahead_.contains({object, column.field})) continue;
      if (readField(object, *column.field, rows.statement(), column.position)) {
        changed |= quint64(1) << column.field->slot;
      }
    }
    for (auto* field : own.fields) {
      quint64 bit = quint64(1) << field->slot;
      if (field->isColumn() || !(row.changes & bit)) continue;
      member<objects::ToMany>(object, *field).isLoaded = false;
      changed |= bit;
    }
    if (changed) hooks.push_back({object, changed});
  }

  QHash<std::pair<const Field*, const StoredObject*>, QList<StoredObject*>> removed;
  for (auto& loss : changes.losses) {
    StoredObject* owner = known(*loss.root, loss.owner);
    StoredObject* object = owner ? known(*loss.field->target, loss.member) : nullptr;
    if (object) removed[{loss.field, owner}].append(object);
  }
  for (auto& hook : hooks) {
    for (auto* field : hook.object->entity_->fields) {
      if (!(hook.changes >> field->slot & 1) || hook.object->isGone_) continue;
      if (!field->isColumn())
        hook.object->didChangeMembers(field->key(), removed.value({field, hook.object}));
      hook.object->didChangeValueForKey(field->key());
    }
  }
}

MainContext::Ahead MainContext::showAhead(const std::vector<ObjectStore::Shown>& shown) {
  Ahead ahead;
  for (const auto& [object, key, value] : shown) {
    StoredObject* const own = take(object);
    const Field* const field = own ? own->entity().field(key) : nullptr;
    if (!field) continue;
    ahead.emplace_back(own, field);
    // As if it came from the row.
    auto row = connection_.query("SELECT ?", {value});
    if (row.next() && readField(own, *field, row.statement(), 0)) own->didChangeValueForKey(field->key());
  }
  for (const auto& one : ahead) ++ahead_[one];
  tell(ahead);
  return ahead;
}

void MainContext::showStored(const Ahead& ahead) {
  if (!database_) return;
  for (const auto& one : ahead) {
    if (const auto place = ahead_.find(one); place != ahead_.end() && --*place == 0) ahead_.erase(place);
  }
  tell(ahead);
}

// Looks at their rows again, but for what is still shown ahead.
void MainContext::tell(const Ahead& changed) {
  ChangeSet changes;
  for (const auto& [object, field] : changed) {
    if (!object->isGone_)
      changes.rows.push_back({object->entity_->root, object->key_, quint64(1) << field->slot, false, false});
  }
  if (changes.isEmpty()) return;
  ChangeSet whole;
  whole.add(std::move(changes));
  refresh(whole);
  unreported_.add(std::move(whole));
  report();
}

void MainContext::report() {
  if (isReporting_) return;  // a delegate has saved: the lists that report now come first
  isReporting_ = true;
  while (!unreported_.isEmpty()) {
    ChangeSet changes;
    std::swap(changes, unreported_);
    forEachList(lists_, [&changes](LiveList& list) { list.update(changes); });
    StoreWatch::tell(changes);
  }
  isReporting_ = false;
}

StoredObject* MainContext::objectAt(const Entity& entity, qint64 key) {
  if (auto* object = known(entity, key)) return object;
  if (auto* object = load(entity, key)) return object;
  StoredObject* gone = make(entity, key);
  turnGone(*gone);
  if (connection_.hasFailed()) objects_.remove(place(entity, key));  // it is looked for again
  return gone;
}

void MainContext::loadSome(const Entity& entity, const QList<qint64>& keys) {
  if (!database_) return;
  QByteArrayList unknown;
  for (qint64 key : keys) {
    if (!known(entity, key)) unknown.append(QByteArray::number(key));
  }
  if (unknown.isEmpty()) return;
  loadAll(entity,
          "SELECT " + opening_->layouts[entity.index].columns + " FROM " + entity.table +
              " t0 WHERE t0.Z_PK IN (SELECT value FROM json_each(?))",
          {QString::fromLatin1("[" + unknown.join(',') + "]")});
}

void MainContext::add(LiveList* list) { lists_.push_back(list); }
void MainContext::forget(LiveList* list) { std::erase(lists_, list); }
