#include "store/account/dao_factory.h"

#include "store/account/db_manager.h"

#include <QFileInfo>

namespace {

std::mutex mutex;
std::shared_ptr<DatabaseQueue> connection;

}  // namespace

bool DatabaseQueue::inTransaction(const std::function<bool(Database&)>& block) {
  std::lock_guard lock(mutex_);
  database_.clearError();
  if (!database_.run("BEGIN IMMEDIATE")) return false;
  if (block(database_) && !database_.hasFailed() && database_.run("COMMIT")) return true;
  database_.run("ROLLBACK");
  return false;
}

std::shared_ptr<DatabaseQueue> DaoFactory::getDatabaseQueue(const std::shared_ptr<Accountx>& account) {
  std::lock_guard lock(mutex);
  if (!account || connection) return account ? connection : nullptr;
  const QString path = DbManager::storePath(*account);
  if (!QFileInfo::exists(path)) return nullptr;
  auto fresh = std::make_shared<DatabaseQueue>();
  if (fresh->database_.open(path, false)) connection = fresh;
  return connection;
}

void DaoFactory::clean() {
  std::lock_guard lock(mutex);
  connection = nullptr;
}
