#pragma once

#include "platform/base/main_queue.h"
#include "platform/base/manual_clock.h"
#include "platform/objects/save_context.h"
#include "test_model.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

// An open store in a folder of its own.
class StoreFixture : public testing::Test {
 protected:
  StoreFixture() { EXPECT_TRUE(store.open(path())); }

  QString path() const { return folder.filePath(QStringLiteral("store.sqlite")); }
  void reopen() {
    store.close();
    QString error;
    ASSERT_TRUE(store.open(path(), &error)) << error.toStdString();
  }
  void runMain() { MainQueue::shared().runPending(); }

  template <class T>
  ObjectId make(const std::function<void(T*)>& fill = {}) {
    ObjectId id;
    store.save([&](SaveContext& save) {
      auto* object = save.create<T>();
      if (fill) fill(object);
      id = object->objectID();
    });
    return id;
  }
  template <class T>
  T* inMain(const ObjectId& id) {
    return store.main().object<T>(id);
  }

  QTemporaryDir folder;
  ObjectStore store{testModel()};
};
