#include "store/account/dao_factory.h"

#include "platform/objects/closed_store.h"
#include "store/account/account_model.h"
#include "store/account/db_manager.h"

#include <mutex>
#include <QFileInfo>

namespace {

std::mutex mutex;
std::shared_ptr<ClosedStore> connection;

}  // namespace

std::shared_ptr<ClosedStore> DaoFactory::getDatabaseQueue(const std::shared_ptr<Accountx>& account) {
  std::lock_guard lock(mutex);
  if (!account || connection) return account ? connection : nullptr;
  const QString path = DbManager::storePath(*account);
  if (QFileInfo::exists(path)) connection = ClosedStore::open(accountModel(), path);
  return connection;
}

void DaoFactory::clean() {
  std::lock_guard lock(mutex);
  connection = nullptr;
}
