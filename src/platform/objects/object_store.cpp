#include "platform/objects/object_store.h"

#include "platform/base/log.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/base/operation_queue.h"
#include "platform/base/signal.h"
#include "platform/base/turn.h"
#include "platform/objects/closed_store.h"
#include "platform/objects/database.h"
#include "platform/objects/main_context.h"
#include "platform/objects/opening.h"
#include "platform/objects/save_context.h"
#include "platform/objects/save_failure.h"
#include "platform/objects/writer_lock.h"

#include <sqlite3.h>
#include <atomic>
#include <mutex>
#include <QElapsedTimer>
#include <typeinfo>
#include <vector>

using objects::Opening;

namespace {

constexpr int kCheckpointPages = 1000, kMostLogPages = 4000;
constexpr quint32 kNoOpening = ~0U;
// For another program that writes to the file, in milliseconds. Nobody is to see the window stand still.
constexpr int kPatienceOfWorkers = 10000, kPatienceOfMain = 200;
constexpr double kPauseWhileOccupied = 0.02;

thread_local quint32 openingOfScope = 0;

QString closedError() { return QStringLiteral("The store is closed"); }

}  // namespace

struct ObjectStore::Private : std::enable_shared_from_this<Private> {
  explicit Private(const objects::Model& storeModel) : model(storeModel) {}

  const objects::Model& model;
  std::shared_ptr<MainContext> main = std::make_shared<MainContext>();
  SerialQueue later{QStringLiteral("store saves")};
  SerialQueue copier{QStringLiteral("store log")};
  objects::WriterLock writer;
  std::atomic<const std::type_info*> writing = nullptr;  // what the writer was taken for last
  QElapsedTimer occupied;                                // the writer's: since another program has the file
  objects::WriterLock files;                             // one opening or closing at a time
  std::mutex mutex;
  std::shared_ptr<Opening> opening;  // guarded; changes only under the writer's lock
  quint32 number = 0;                // guarded: the opening's, also while runClosed() has closed it
  quint32 openings = 0;

  std::atomic<int> logPages = 0;
  std::atomic<bool> isCheckpointing = false;

  // The save that runs on this thread.
  struct Running {
    const Private* store;
    SaveContext* context;
    std::vector<Completion>* completions;
  };
  static thread_local Running* running;

  std::shared_ptr<Opening> current() {
    std::lock_guard lock(mutex);
    if (opening && openingOfScope && openingOfScope != opening->number) return nullptr;
    return opening;
  }

  void install(std::shared_ptr<Opening> fresh, quint32 numberOfFresh) {
    if (fresh) {
      // SQLite copies the log back into the file by itself only as far as the slowest reader; see
      // checkpoint().
      sqlite3_wal_hook(
          fresh->writer.handle(),
          [](void* store, sqlite3*, const char*, int pages) {
            static_cast<Private*>(store)->logPages = pages;
            return SQLITE_OK;
          },
          this);
      logPages = 0;
    }
    std::lock_guard lock(mutex);
    opening = std::move(fresh);
    number = numberOfFresh;
  }

  void takeWriter(const std::type_info& work);
  bool isWorthWaiting(Database& database);
  bool run(SaveContext& context, const SaveBlock& block, SaveResult& result);
  void finish(const SaveResult& result, std::vector<Completion> completions);
  void checkpoint();
  int copyLog();
  void letGoOfLog(int found, int copied);
  void endCheckpoint(int found);
  void beginLog();
  void close();
};

thread_local ObjectStore::Private::Running* ObjectStore::Private::running = nullptr;

ObjectStore::ObjectStore(const objects::Model& model) : d(std::make_shared<Private>(model)) {}

ObjectStore::~ObjectStore() { close(); }

std::shared_ptr<MainContext> ObjectStore::mainContext() const { return d->main; }
ObjectContext& ObjectStore::main() { return *d->main; }

bool ObjectStore::isOpen() const {
  std::lock_guard lock(d->mutex);
  return bool(d->opening);
}

QString ObjectStore::path() const {
  std::lock_guard lock(d->mutex);
  return d->opening ? d->opening->path : QString();
}

quint32 ObjectStore::opening() const {
  std::lock_guard lock(d->mutex);
  return d->number;
}

ObjectStore::OpeningScope::OpeningScope(quint32 opening) : outer_(openingOfScope) {
  openingOfScope = opening;
}
ObjectStore::OpeningScope::~OpeningScope() { openingOfScope = outer_; }

// --- Opening and closing

// The main context is attached and detached while nobody holds the writer: the main thread may be waiting for
// it.

bool ObjectStore::open(const QString& path, QString* error) {
  std::lock_guard turn(d->files);
  d->close();
  d->copier.finish();
  QString reason;
  auto opening = Opening::open(d->model, path, ++d->openings, &reason);
  if (error) *error = reason;
  if (!opening) return false;
  {
    std::lock_guard writing(d->writer);
    d->install(opening, opening->number);
  }
  runOnMainAndWait([&] { d->main->attach(opening); });
  return true;
}

void ObjectStore::close() {
  closeSoon();
  d->copier.finish();
}

void ObjectStore::closeSoon() {
  std::lock_guard turn(d->files);
  d->close();
}

void ObjectStore::Private::close() {
  later.finish();
  std::shared_ptr<Opening> closing;
  {
    std::lock_guard lock(mutex);
    closing = opening;
  }
  if (!closing) return;
  runOnMainAndWait([&] { main->detach(); });
  {
    std::lock_guard turn(writer);
    install(nullptr, 0);
  }
  // The last connection copies the log back into the file, which takes a slow disk a while.
  copier.async([closing = std::move(closing)] { closing->close(); });
}

bool ObjectStore::runClosed(const std::function<void(ClosedStore&)>& block, QString* error) {
  std::lock_guard turn(d->files);
  QString path = this->path();
  if (path.isNull()) {
    if (error) *error = closedError();
    return false;
  }
  runOnMainAndWait([&] { d->main->detach(); });
  bool isDone = false;
  QString reason, reopening;
  std::shared_ptr<Opening> opening;
  {
    std::lock_guard writing(d->writer);
    const quint32 number = this->opening();
    auto closed = std::make_unique<ClosedStore>(d->opening);
    d->install(nullptr, number);
    isDone = closed->run(block, &reason);
    // Same file, same keys: ids that somebody remembers stay good. Whoever leaves the file last takes its log
    // along, and a full disk may have no room for a new one.
    opening = Opening::open(d->model, path, number, &reopening);
    d->install(opening, opening ? number : 0);
  }
  if (opening) runOnMainAndWait([&] { d->main->attach(opening); });
  if (error) *error = reason.isNull() ? reopening : reason;
  return isDone && opening;
}

// --- Saving

// The main thread should not have to wait here, so each time leaves a line in the log of those who watch it.
void ObjectStore::Private::takeWriter(const std::type_info& work) {
  if (!writer.try_lock()) {
    const std::type_info* const other = writing;
    QElapsedTimer waited;
    waited.start();
    writer.lock();
    if (Turn::areWatched() && MainQueue::isMainThread()) {
      logInfo(QString("The main thread has waited %1 ms for the store's writer: %2, behind %3")
                  .arg(waited.elapsed())
                  .arg(Turn::nameOf(work), other ? Turn::nameOf(*other) : QString()));
    }
  }
  writing = &work;
}

// Begins a save, unless another program writes to the file. All who save wait for that together: who comes
// when it has taken long already fails at once.
bool ObjectStore::Private::isWorthWaiting(Database& database) {
  database.clearError();
  if (database.run("BEGIN IMMEDIATE") || !database.isBusy()) {
    occupied.invalidate();
    return false;
  }
  if (!occupied.isValid()) occupied.start();
  return occupied.elapsed() < (MainQueue::isMainThread() ? kPatienceOfMain : kPatienceOfWorkers);
}

// Ends what isWorthWaiting() has begun.
bool ObjectStore::Private::run(SaveContext& context, const SaveBlock& block, SaveResult& result) {
  NoWaitScope noWait;
  const Turn turn(block.target_type());
  Opening& file = *context.opening_;
  Database& database = file.writer;
  bool hasChanges = false;
  const auto work = [&] {
    block(context);
    hasChanges = context.finish();
    // A log that begins anew waits for the disk once. The main context, which waits for commits, need not.
    if (logPages == 0) sqlite3_db_cacheflush(database.handle());
  };
  const bool isCommitted = !database.hasFailed() && database.attempt(work) && hasChanges &&
                           !database.hasFailed() && main->commit(database, context.changes(), file);
  result.error = database.error();
  if (result.isFailure()) logError(QStringLiteral("A save failed: ") + result.error);
  // After some errors SQLite has gone back already.
  if (!isCommitted && !sqlite3_get_autocommit(database.handle())) database.run("ROLLBACK");
  if (!isCommitted) file.forgetReservedKeys();
  context.end(isCommitted);
  return isCommitted;
}

SaveResult ObjectStore::save(const SaveBlock& block, Completion completion) {
  if (auto* outer = Private::running; outer && outer->store == d.get()) {
    if (completion) outer->completions->push_back(std::move(completion));
    block(*outer->context);
    return {outer->context->hasChanges(), {}, nullptr};
  }

  SaveResult result;
  std::vector<Completion> completions;
  if (completion) completions.push_back(std::move(completion));
  {
    d->takeWriter(block.target_type());
    std::unique_lock writing(d->writer, std::adopt_lock);
    auto opening = d->current();
    while (opening && d->isWorthWaiting(opening->writer)) {
      const OpeningScope scope(opening->number);  // by the end another account's store may be open
      writing.unlock();
      opening.reset();
      Signal().wait(kPauseWhileOccupied);
      d->takeWriter(block.target_type());
      writing = std::unique_lock(d->writer, std::adopt_lock);
      opening = d->current();
    }
    if (opening) {
      result.context = std::make_shared<SaveContext>(opening, d->main);
      Private::Running running{d.get(), result.context.get(), &completions};
      auto* outer = std::exchange(Private::running, &running);
      result.saved = d->run(*result.context, block, result);
      Private::running = outer;
    } else {
      result.error = closedError();
    }
  }
  if (result.context && result.isFailure()) postNotification(kSaveDidFailNotification);
  d->finish(result, std::move(completions));
  return result;
}

void ObjectStore::Private::finish(const SaveResult& result, std::vector<Completion> completions) {
  if (result.saved && MainQueue::isMainThread()) main->merge();
  if (!completions.empty()) {
    runOnMain([store = weak_from_this(), result, completions = std::move(completions)] {
      if (auto self = store.lock()) self->main->merge();
      for (auto& completion : completions) {
        const Turn turn(completion.target_type());
        completion(result);
      }
    });
  } else if (result.saved && !MainQueue::isMainThread()) {
    runOnMain([store = weak_from_this()] {
      if (auto self = store.lock()) self->main->merge();
    });
  }
  if (logPages > kCheckpointPages && !isCheckpointing.exchange(true)) checkpoint();
}

// Copies the log back into the file, so that it can begin anew. SQLite does that by itself only when no
// reader needs the log any more, and the main context always reads. So a worker copies, and the main context
// lets go of the log at a moment when nobody writes. Where the saves have left no pause for too long, they
// wait until the worker has copied the rest.
//
// SQLite 3.40 can lose what a save writes while it begins the log anew, if a copy goes on just then. The main
// context keeps every save from that as long as it reads the log, so it must go on reading until the copy has
// ended.
void ObjectStore::Private::checkpoint() {
  runOnMain([store = weak_from_this()] {
    const auto self = store.lock();
    if (!self) return;
    const int found = self->logPages;
    self->main->merge();  // nothing is copied that is newer than what it reads
    self->copier.async([store, found] {
      const auto self = store.lock();
      const int copied = self ? self->copyLog() : 0;
      runOnMain([store, found, copied] {
        if (const auto self = store.lock()) self->letGoOfLog(found, copied);
      });
    });
  });
}

// Answers how many pages of the log the file has.
int ObjectStore::Private::copyLog() {
  int copied = 0;
  if (const auto file = current()) {
    auto reader = file->borrowReader();
    if (auto row = reader->query("PRAGMA wal_checkpoint(PASSIVE)"); row.next()) copied = int(row.integer(2));
    file->giveBack(std::move(reader));
  }
  return copied;
}

// Main thread.
void ObjectStore::Private::letGoOfLog(int found, int copied) {
  main->merge();
  if (writer.try_lock()) {
    if (copied != logPages && logPages > kMostLogPages && main->isNewest()) {
      return copier.async([store = weak_from_this(), found] {
        const auto self = store.lock();
        if (!self) return;
        const bool isWhole = self->copyLog() == self->logPages;
        runOnMainAndWait([&] {
          if (isWhole && self->main->leaveLog()) self->logPages = 0;
        });
        self->writer.unlock();
        self->endCheckpoint(found);
      });
    }
    if (copied == logPages && main->leaveLog()) logPages = 0;
    writer.unlock();
  }
  endCheckpoint(found);
}

void ObjectStore::Private::endCheckpoint(int found) {
  if (logPages > found) return checkpoint();  // the save that came meanwhile may be the last
  isCheckpointing = false;
  if (logPages != 0) return;
  copier.async([store = weak_from_this()] {
    if (const auto self = store.lock()) self->beginLog();
  });
}

// The first that is written to a log waits for the disk. That is not to be what the user has just sent.
void ObjectStore::Private::beginLog() {
  const std::lock_guard writing(writer);
  const auto file = current();
  if (file && logPages == 0) file->writer.run("PRAGMA user_version = " + QByteArray::number(file->mark));
}

void ObjectStore::saveLater(SaveBlock block, Completion completion) {
  quint32 opening = openingOfScope ? openingOfScope : this->opening();
  if (!opening) opening = kNoOpening;  // by its turn the next account's store may be open
  d->later.async([this, opening, block = std::move(block), completion = std::move(completion)] {
    OpeningScope scope(opening);
    save(block, completion);
  });
}

void ObjectStore::showAndSaveLater(const std::vector<Shown>& shown, SaveBlock block, Completion completion) {
  const auto ahead = d->main->showAhead(shown);
  saveLater(std::move(block),
            [main = d->main, ahead, completion = std::move(completion)](const SaveResult& result) {
              main->showStored(ahead);
              if (completion) completion(result);
            });
}

void ObjectStore::read(const std::function<void(ObjectContext&)>& block) {
  auto opening = d->current();
  if (!opening) {
    ObjectContext nothing;
    return block(nothing);
  }
  auto reader = opening->borrowReader();
  reader->run("BEGIN");
  {
    ObjectContext context(opening, reader.get());
    block(context);
  }
  reader->run("COMMIT");
  opening->giveBack(std::move(reader));
}
