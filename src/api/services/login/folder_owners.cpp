#include "api/services/login/folder_owners.h"

#include "directory/person.h"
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
  return {map["server"].toString(), map["orgId"].toLongLong(), map["personId"].toLongLong(),
          map["account"].toString()};
}

template <class Test>
QString firstFolder(Test isOwner) {
  const auto all = ownersFile().read().toMap();
  for (auto folder = all.begin(); folder != all.end(); ++folder) {
    const QString path = files::pathInside(folders::documents(), folder.key());
    if (isOwner(decoded(*folder)) && QFile::exists(path)) return folder.key();
  }
  return {};
}

void note(const QString& folder, const Owner& owner) {
  if (owner.personId <= 0 || ofFolder(folder) == owner) return;
  ownersFile().change([&](QVariant& all) {
    auto map = all.toMap();
    map[folder] = QVariantMap{{"server", owner.server},
                              {"orgId", owner.orgId},
                              {"personId", owner.personId},
                              {"account", owner.account}};
    all = map;
  });
}

}  // namespace

Owner ofFolder(const QString& folder) { return decoded(ownersFile().read().toMap().value(folder)); }

QString folderOf(const Accountx& account) {
  return firstFolder([&](const Owner& owner) {
    return owner.server == account.server() && owner.orgId == account.orgId() &&
           owner.personId == account.personId();
  });
}

QString folderElsewhere(const Accountx& account) {
  return firstFolder([&](const Owner& owner) {
    return owner.server != account.server() && owner.orgId == account.orgId() &&
           owner.personId == account.personId();
  });
}

QString folderOfPerson(const QString& account) {
  if (account.isEmpty()) return {};
  const QString known = firstFolder([&](const Owner& owner) { return owner.account == account; });
  if (!known.isNull()) return known;
  const QString folder = account.toLower();  // named like this before it was noted
  const QString path = files::pathInside(folders::documents(), folder);
  return ofFolder(folder).account.isEmpty() && QFile::exists(path) ? folder : QString();
}

void put(const Accountx& account) {
  const Person* person = account.person();
  note(account.folder(),
       {account.server(), account.orgId(), account.personId(), person ? person->account() : QString()});
}

void update(const Accountx& account) {
  Owner owner = ofFolder(account.folder());
  const Person* person = account.person();
  const bool isHisCard = person && QStringList{person->account(), person->bindMail(), person->bindPhone(),
                                               person->bindNickName()}
                                       .contains(account.name(), Qt::CaseInsensitive);
  if (isHisCard || owner.account.isEmpty()) return put(account);
  owner.server = account.server();
  owner.orgId = account.orgId();
  note(account.folder(), owner);
}

}  // namespace folder_owners
