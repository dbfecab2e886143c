#include "platform/base/main_queue.h"
#include "platform/base/operation_queue.h"
#include "platform/objects/closed_store.h"
#include "platform/objects/database.h"
#include "platform/objects/live_results.h"
#include "platform/objects/main_context.h"
#include "platform/objects/save_context.h"
#include "store_fixture.h"
#include "support/full_disk.h"

#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>
#include <atomic>
#include <functional>
#include <future>
#include <map>
#include <QFile>
#include <QFileInfo>

namespace {

// Counts the writes of every SQLite file in this process and, at the chosen one, ends the process or fails.
struct FailingDisk {
  enum Action { kNothing, kEndProcess, kFull, kBroken };
  static inline std::atomic<int> writesLeft = -1;
  static inline std::atomic<bool> isAway = false;  // nothing can be read
  static inline Action action = kNothing;
  static inline std::function<void()> willFlush;  // to the disk
  static inline std::atomic<const sqlite3_io_methods*> original = nullptr;
  static inline std::map<const sqlite3_io_methods*, sqlite3_io_methods> patched;
  static inline sqlite3_vfs* real = nullptr;
  static inline sqlite3_vfs vfs;

  static int fail(bool isWrite) {
    if (writesLeft < 0 || writesLeft-- > 0) return SQLITE_OK;
    writesLeft = -1;
    if (action == kEndProcess) _exit(7);
    return action == kFull && isWrite ? SQLITE_FULL : SQLITE_IOERR;
  }

  static void install() {
    if (real) return;
    real = sqlite3_vfs_find(nullptr);
    vfs = *real;
    vfs.zName = "failing";
    vfs.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* out) {
      file->pMethods = nullptr;
      int code = isAway ? SQLITE_CANTOPEN : real->xOpen(real, name, file, flags, out);
      if (code != SQLITE_OK || !file->pMethods) return code;
      static std::mutex mutex;  // stores are opened on any thread
      const std::lock_guard lock(mutex);
      // Database and log have tables of their own that differ in locking only.
      original = file->pMethods;
      const auto [entry, isNew] = patched.try_emplace(file->pMethods, *file->pMethods);
      sqlite3_io_methods& methods = entry->second;
      file->pMethods = &methods;
      if (!isNew) return code;
      methods.xRead = [](sqlite3_file* file, void* bytes, int count, sqlite3_int64 offset) {
        return isAway ? SQLITE_IOERR_READ : original.load()->xRead(file, bytes, count, offset);
      };
      methods.xWrite = [](sqlite3_file* file, const void* bytes, int count, sqlite3_int64 offset) {
        int code = fail(true);
        return code == SQLITE_OK ? original.load()->xWrite(file, bytes, count, offset) : code;
      };
      methods.xSync = [](sqlite3_file* file, int flags) {
        if (willFlush) willFlush();
        int code = fail(false);
        return code == SQLITE_OK ? original.load()->xSync(file, flags) : code;
      };
      return code;
    };
    sqlite3_vfs_register(&vfs, 1);
  }

  FailingDisk(Action wanted, int write) {
    action = wanted;
    writesLeft = write;
  }
  ~FailingDisk() { writesLeft = -1; }
};

class Files : public testing::Test {
 protected:
  Files() { FailingDisk::install(); }
  QString path() const { return folder.filePath(QStringLiteral("store.sqlite")); }

  // Each save moves an amount from one row to another and adds a message: a torn save shows.
  static void saveSome(ObjectStore& store, int count) {
    for (int i = 0; i < count; ++i) {
      store.save([&](SaveContext& save) {
        auto teams = save.find<Team>();
        while (teams.size() < 2) teams.append(save.create<Team>());
        teams[0]->setState(teams[0]->state() + 1);
        teams[1]->setState(teams[1]->state() - 1);
        save.create<Message>()->setContent(QString(3000, QLatin1Char('x')));
      });
    }
  }
  static void expectWhole(ObjectStore& store) {
    int sum = 0;
    for (auto* team : store.main().find<Team>()) sum += team->state();
    EXPECT_EQ(sum, 0);
    auto* team = store.main().first<Team>();
    EXPECT_EQ(store.main().count<Message>(), team ? team->state() : 0);
  }

  QTemporaryDir folder;
};

TEST_F(Files, OpenWholeAfterTheProgramWasKilledAtAnyWrite) {
  int killed = 0;
  for (int write = 0; write < 120; write += 1 + write / 12) {
    pid_t child = fork();
    if (child == 0) {
      FailingDisk disk(FailingDisk::kEndProcess, write);
      ObjectStore store(testModel());
      if (store.open(path())) saveSome(store, 12);
      _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    ASSERT_TRUE(WIFEXITED(status));
    killed += WEXITSTATUS(status) == 7;
    ObjectStore store(testModel());
    QString error;
    ASSERT_TRUE(store.open(path(), &error)) << write << " " << error.toStdString();
    expectWhole(store);
    Database database;
    database.open(path());
    auto rows = database.query("PRAGMA integrity_check");
    ASSERT_TRUE(rows.next());
    EXPECT_EQ(rows.text(0), QStringLiteral("ok"));
  }
  EXPECT_GT(killed, 15);
}

TEST_F(Files, FailTheSaveThatTheDiskRefusesAndTakeTheNext) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  saveSome(store, 3);
  int failures = 0;
  for (auto action : {FailingDisk::kFull, FailingDisk::kBroken}) {
    for (int write = 0; write < 12; ++write) {
      SaveResult result;
      int before = store.main().count<Message>();
      {
        FailingDisk disk(action, write);
        result = store.save([](SaveContext& save) {
          for (int i = 0; i < 3; ++i) save.create<Message>()->setContent(QString(5000, QLatin1Char('y')));
        });
      }
      EXPECT_NE(result.saved, result.isFailure());
      failures += result.isFailure();
      ASSERT_EQ(store.main().count<Message>(), before + (result.saved ? 3 : 0)) << write;
      store.save([&](SaveContext& save) {
        for (auto* message : save.find<Message>({"content BEGINSWITH 'y'"})) save.remove(message);
      });
      saveSome(store, 1);
      expectWhole(store);
    }
  }
  EXPECT_GT(failures, 8);
  MainQueue::shared().runPending();
}

// As those of a home on a file server.
TEST_F(Files, ThatWereAwayForAMomentAreReadAgain) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  const auto add = [](SaveContext& save) {
    save.create<Message>()->addPartners(save.create<Person>());
    save.create<Team>();
  };
  store.save(add);
  const auto messagesForWorkers = [&store] {
    int count = 0;
    store.read([&count](ObjectContext& context) { count = context.count<Message>(); });
    return count;
  };
  const auto* message = store.main().first<Message>();
  const auto persons = store.live<Person>({}, "personId");

  FailingDisk::isAway = true;
  EXPECT_EQ(messagesForWorkers(), 0);
  EXPECT_TRUE(message->partners().isEmpty());
  EXPECT_TRUE(persons->at(0)->isGone());
  const auto teams = store.live<Team>();
  EXPECT_EQ(teams->count(), 0);
  FailingDisk::isAway = false;
  EXPECT_EQ(messagesForWorkers(), 1);
  EXPECT_EQ(message->partners().size(), 1);
  EXPECT_FALSE(persons->at(0)->isGone());
  store.save(add);
  EXPECT_EQ(teams->count(), 2);
}

TEST_F(Files, ThatAnotherProgramWritesToHoldWorkersButNotTheMainThread) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  const auto addOne = [](SaveContext& save) { save.create<Message>(); };
  Database other;
  ASSERT_TRUE(other.open(path(), false) && other.run("BEGIN IMMEDIATE"));
  std::promise<bool> later;
  store.saveLater(addOne, [&](const SaveResult& result) { later.set_value(result.saved); });
  EXPECT_TRUE(store.save(addOne).isFailure());
  ASSERT_TRUE(other.run("COMMIT"));
  store.close();  // once the worker has saved
  MainQueue::shared().runPending();
  EXPECT_TRUE(later.get_future().get());
  ASSERT_TRUE(store.open(path()));
  EXPECT_TRUE(store.save(addOne).saved);
  EXPECT_EQ(store.main().count<Message>(), 2);
}

TEST_F(Files, ThatAnotherProgramWritesToAreOpenedAtOnce) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  store.save([](SaveContext& save) { save.create<Message>(); });
  store.close();
  Database other;
  ASSERT_TRUE(other.open(path(), false) && other.run("BEGIN IMMEDIATE"));
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(store.main().count<Message>(), 1);
  ASSERT_TRUE(other.run("COMMIT"));
  EXPECT_TRUE(store.save([](SaveContext& save) { save.create<Message>(); }).saved);
}

TEST_F(Files, DontGrowALogWithoutEndWhileTheMainContextReads) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  ObjectId id;
  store.save([&](SaveContext& save) { id = save.create<Message>()->objectID(); });
  qint64 largest = 0;
  for (int i = 0; i < 4000; ++i) {
    store.save([&](SaveContext& save) {
      save.object<Message>(id)->setContent(QString(8000, QLatin1Char(char('a' + i % 26))));
    });
    if (i % 10 == 0) MainQueue::shared().runPending();
    largest = std::max(largest, QFileInfo(path() + QStringLiteral("-wal")).size());
  }
  EXPECT_LT(largest, 30 << 20);
}

TEST_F(Files, AreLeftWhileTheirLogIsCopied) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  std::promise<void> copying, left;
  std::atomic<bool> isCopying = false;
  // Who waited for the disk before he leaves would never do so.
  FailingDisk::willFlush = [&] {
    if (MainQueue::isMainThread() || isCopying.exchange(true)) return;
    copying.set_value();
    left.get_future().wait();
  };
  store.save(
      [](SaveContext& save) { save.create<Message>()->setContent(QString(5'000'000, QLatin1Char('a'))); });
  MainQueue::shared().runPending();
  copying.get_future().wait();
  store.closeSoon();
  left.set_value();
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(store.main().count<Message>(), 1);
  FailingDisk::willFlush = nullptr;
}

TEST_F(Files, AreFlushedWhileTheMainContextGoesOn) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  ObjectId id;
  store.save([&](SaveContext& save) { id = save.create<Message>()->objectID(); });
  std::atomic<int> flushes = 0, flushesOfMain = 0, waiting = 0;
  std::atomic<bool> isWriting = true;
  // A main context that waited here for the disk would never come to it.
  FailingDisk::willFlush = [&] {
    ++flushes;
    if (MainQueue::isMainThread()) return void(++flushesOfMain);
    ++waiting;
    if (isWriting) {
      std::promise<void> merged;
      runOnMain([&] {
        static_cast<MainContext&>(store.main()).merge();
        merged.set_value();
      });
      merged.get_future().wait();
    }
    --waiting;
  };
  SerialQueue writer(QStringLiteral("writer"));
  writer.async([&] {
    for (int i = 0; i < 3000; ++i) {
      if (i > 2000 && i % 20 == 0) runOnMainAndWait([] {});  // the first ones leave no pause
      store.save([&](SaveContext& save) {
        save.object<Message>(id)->setContent(QString(30000, QLatin1Char(char('a' + i % 26))));
      });
    }
    isWriting = false;
  });
  while (isWriting || waiting > 0) MainQueue::shared().runPending();
  EXPECT_GT(flushes, 0);
  EXPECT_EQ(flushesOfMain, 0);
  store.close();
  FailingDisk::willFlush = nullptr;
}

// At the program's end nobody comes to what follows the last saves, which hold on to their objects.
TEST_F(Files, AreWholeWithoutTheirLogOnceTheyAreClosed) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  store.save([](SaveContext& save) { save.create<Message>(); }, [](const SaveResult&) {});
  store.close();
  EXPECT_FALSE(QFileInfo::exists(path() + "-wal"));
  MainQueue::shared().runPending();
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(store.main().count<Message>(), 1);
}

TEST_F(Files, GiveTheRoomOfWhatWasCleanedAwayBack) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  store.save([&](SaveContext& save) {
    for (int i = 0; i < 200; ++i) save.create<Message>()->setContent(QString(8000, 'x'));
  });
  store.close();
  const qint64 full = QFileInfo(path()).size();
  ASSERT_TRUE(store.open(path()));
  EXPECT_TRUE(store.runClosed([](ClosedStore& closed) { closed.remove(closed.rows<Message>()); }));
  EXPECT_LT(QFileInfo(path()).size(), full / 4);
  EXPECT_EQ(store.main().count<Message>(), 0);
}

// That is when people clear them.
TEST_F(Files, StayOpenWhenAFullDiskKeepsThemFromBeingCleaned) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  saveSome(store, 3);
  {
    const FullDisk full;
    EXPECT_FALSE(store.runClosed([](ClosedStore& closed) { closed.remove(closed.rows<Message>()); }));
    EXPECT_EQ(store.main().count<Message>(), 3);
  }
  saveSome(store, 1);
  EXPECT_EQ(store.main().count<Message>(), 4);
}

TEST_F(Files, LeaveADiskItsLastRoomWhenThatIsTooLittleForCleaningThem) {
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  store.save([](SaveContext& save) {
    for (int i = 0; i < 5000; ++i) save.create<Message>()->setContent(QString(1000, 'x'));
  });
  store.close();
  ASSERT_TRUE(store.open(path()));
  {
    const FullDisk almostFull(1 << 19);
    EXPECT_FALSE(store.runClosed([](ClosedStore& closed) { closed.remove(closed.rows<Message>()); }));
  }
  EXPECT_EQ(QFileInfo(path() + "-wal").size(), 0);
  EXPECT_EQ(store.main().count<Message>(), 5000);
}

namespace older {
class Person : public StoredObject {
  ENTITY(Person, StoredObject);
  ATTRIBUTE(QString, name, Name);
};
class Chat : public StoredObject {
  ENTITY(Chat, StoredObject);
  ATTRIBUTE(QString, content, Content);
};
class Message : public Chat {
  ENTITY(Message, Chat);
};
}  // namespace older

TEST_F(Files, OfAnOlderModelGainTablesColumnsAndDefaults) {
  {
    ObjectStore store(objects::Model::of<older::Person, older::Chat, older::Message>());
    ASSERT_TRUE(store.open(path()));
    store.save([](SaveContext& save) {
      save.create<older::Person>()->setName(QStringLiteral("Bo"));
      save.create<older::Message>()->setContent(QStringLiteral("hello"));
    });
  }
  ObjectStore store(testModel());
  QString error;
  ASSERT_TRUE(store.open(path(), &error)) << error.toStdString();
  auto* message = store.main().first<Message>({"type < 0"});
  ASSERT_TRUE(message);
  EXPECT_EQ(message->content(), QStringLiteral("hello"));
  EXPECT_EQ(store.main().first<Person>({"(personState & 1) = 0"})->name(), QStringLiteral("Bo"));
  store.save([&](SaveContext& save) { save.take(message)->addPartners(save.first<Person>()); });
  EXPECT_EQ(message->partners().size(), 1);
}

TEST_F(Files, OfAnOlderModelNeedNoRoomForTheDefaultsOfManyRows) {
  {
    ObjectStore store(objects::Model::of<older::Person, older::Chat, older::Message>());
    ASSERT_TRUE(store.open(path()));
    store.save([](SaveContext& save) {
      for (int i = 0; i < 5000; ++i) save.create<older::Message>()->setContent(QString(1000, 'x'));
    });
  }
  ObjectStore store(testModel());
  const FullDisk almostFull(1 << 19);
  QString error;
  ASSERT_TRUE(store.open(path(), &error)) << error.toStdString();
  EXPECT_EQ(store.main().count<Message>({"type = -1 and state = 0"}), 5000);
}

TEST_F(Files, ThatHaveNoRoomForANewIndexOpenWithoutItAndGetItLater) {
  const auto indexes = [&](const char* sql) {
    Database file;
    EXPECT_TRUE(file.open(path()));
    auto rows = file.query(sql);
    return rows.next() ? rows.text(0) : QString();
  };
  const char* const kAll =
      "SELECT group_concat(name) FROM (SELECT * FROM sqlite_master WHERE type = 'index' ORDER BY name)";
  {
    ObjectStore store(testModel());
    ASSERT_TRUE(store.open(path()));
    store.save([](SaveContext& save) {
      for (int i = 0; i < 20'000; ++i) save.create<Message>();
    });
  }
  const QString all = indexes(kAll);
  indexes("DROP INDEX ZCHAT_Z_ENT");
  ASSERT_NE(indexes(kAll), all);
  {
    ObjectStore store(testModel());
    {
      const FullDisk almostFull(1 << 15);
      QString error;
      ASSERT_TRUE(store.open(path(), &error)) << error.toStdString();
      EXPECT_EQ(store.main().count<Message>(), 20'000);
    }
    // With room again the program goes on for long enough to begin the log anew.
    const auto log = [&] {
      QFile file(path() + QStringLiteral("-wal"));
      return file.open(QIODevice::ReadOnly) ? file.read(32) : QByteArray();
    };
    store.save([](SaveContext& save) { save.create<Message>()->setContent(QString(5'000'000, 'x')); });
    const QByteArray before = log();
    while (log() == before) MainQueue::shared().runPending();
  }
  EXPECT_NE(indexes(kAll), all);
  ObjectStore store(testModel());
  ASSERT_TRUE(store.open(path()));
  EXPECT_EQ(indexes(kAll), all);
}

TEST_F(Files, ThatDontFitAreReportedAndLeftAlone) {
  auto write = [&](const QByteArray& bytes) {
    QFile file(path());
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(bytes);
  };
  auto refuses = [&] {
    QFile file(path());
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    QByteArray before = file.readAll();
    ObjectStore store(testModel());
    QString error;
    EXPECT_FALSE(store.open(path(), &error));
    EXPECT_FALSE(error.isEmpty());
    EXPECT_FALSE(store.isOpen());
    EXPECT_EQ(store.main().count<Person>(), 0);
    file.seek(0);
    EXPECT_EQ(file.readAll(), before);
  };
  write(QByteArray(5000, 'x'));
  refuses();
  {
    QFile::remove(path());
    Database other;
    ASSERT_TRUE(other.open(path()));
    other.run("CREATE TABLE notes (text TEXT)");
  }
  refuses();
}

}  // namespace
