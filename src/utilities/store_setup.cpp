#include "utilities/store_setup.h"

#include "platform/base/log.h"
#include "platform/base/signal.h"

bool setupCoreDataStackWithAutoMigratingSqliteStoreNamedUrl(ObjectStore& store, const QString& path) {
  if (store.isOpen()) return true;
  QString error;
  if (store.open(path, &error)) return true;
  Signal().wait(0.5);
  if (store.open(path, &error)) return true;
  logError("The store can't be opened: " + error);
  return false;
}
