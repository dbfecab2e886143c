#include "utilities/store_setup.h"

#include "platform/base/files.h"
#include "platform/base/manual_clock.h"
#include "platform/base/operation_queue.h"
#include "platform/objects/entity.h"
#include "platform/objects/save_context.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

namespace {

class Note : public StoredObject {
  ENTITY(Note, StoredObject);
  ATTRIBUTE(QString, content, Content);
};

const objects::Model& model() {
  static const objects::Model& notes = objects::Model::of<Note>();
  return notes;
}

// Opens the store on a worker, as after the storage clean-up, with a pause for what the test does meanwhile.
bool setUp(
    ObjectStore& store, const QString& path, const std::function<void()>& meanwhile = [] {}) {
  ManualClock clock;
  SerialQueue worker("worker");
  bool isOpen = false;
  worker.async([&] { isOpen = setupCoreDataStackWithAutoMigratingSqliteStoreNamedUrl(store, path); });
  ManualClock::settle();
  meanwhile();
  clock.advance(0.5);
  worker.sync([] {});
  return isOpen;
}

}  // namespace

TEST(StoreSetup, OpensOnceAndTriesASecondTime) {
  QTemporaryDir folder;
  const QString path = folder.filePath("account/" + kStoreFileName);
  ObjectStore store(model());
  EXPECT_TRUE(setUp(store, path, [&] { QDir().mkpath(folder.filePath("account")); }));
  EXPECT_TRUE(setUp(store, folder.filePath("other")));
  EXPECT_EQ(store.path(), path) << "an open store stays";
}

TEST(StoreSetup, ReportsAFileThatIsNoStoreAndLeavesItAlone) {
  QTemporaryDir folder;
  const QString path = folder.filePath(kStoreFileName);
  const QByteArray content = QByteArray("precious ").repeated(1000);
  ASSERT_TRUE(files::writeAtomically(path, content));
  ObjectStore store(model());
  EXPECT_FALSE(setUp(store, path));
  EXPECT_FALSE(store.isOpen());
  EXPECT_EQ(files::read(path), content);
}
