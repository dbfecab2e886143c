#include "api/services/login/folder_owners.h"

#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/late_file.h"

#include <QFile>

namespace folder_owners {
namespace {

LateFile& ownersFile() {
  static auto* const file = new LateFile("folderOwners.plist");
  return *file;
}

Owner decoded(const QVariant& entry) {
  const auto map = entry.toMap();
  return {map["server"].toString(), map["orgId"].toLongLong(), map["personId"].toLongLong()};
}

}  // namespace

Owner of(const Accountx& account) { return {account.server(), account.orgId(), account.personId()}; }

Owner ofFolder(const QString& folder) { return decoded(ownersFile().read().toMap().value(folder)); }

QString folderOf(const Owner& owner) {
  const auto all = ownersFile().read().toMap();
  for (auto folder = all.begin(); folder != all.end(); ++folder) {
    const QString path = files::pathInside(folders::documents(), folder.key());
    if (decoded(*folder) == owner && QFile::exists(path)) return folder.key();
  }
  return {};
}

void put(const Accountx& account) {
  const Owner owner = of(account);
  if (owner.personId <= 0 || ofFolder(account.folder()) == owner) return;
  ownersFile().change([&](QVariant& all) {
    auto map = all.toMap();
    map[account.folder()] =
        QVariantMap{{"server", owner.server}, {"orgId", owner.orgId}, {"personId", owner.personId}};
    all = map;
  });
}

}  // namespace folder_owners
