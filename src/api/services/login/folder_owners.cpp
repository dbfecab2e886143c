#include "api/services/login/folder_owners.h"

#include "directory/contact_info.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/base/late_file.h"
#include "platform/objects/object_context.h"
#include "store/account/account_model.h"
#include "utilities/store_setup.h"

#include <QDir>

namespace folder_owners {
namespace {

LateFile& ownersFile() {
  static auto* const file = new LateFile("folderOwners.plist");
  return *file;
}

QString storeIn(const QString& folder) { return folders::documents() + '/' + folder + '/' + kStoreFileName; }

// Older versions have noted no names, or nobody at all.
void askStore(const QString& folder, Owner& owner) {
  ObjectStore store(accountModel());
  if (!QFile::exists(storeIn(folder)) || !store.open(storeIn(folder))) return;
  store.read([&](ObjectContext& rows) {
    const Predicate isOwner =
        owner.personId > 0
            ? Predicate("personId = %lld", owner.personId)
            : Predicate("account = %@ || account BEGINSWITH[c] %@ || bindPhone = %@ || bindMail = %@", folder,
                        folder + '@', folder, folder);
    const Person* person = rows.first<Person>(isOwner);
    // That id may be a colleague's by now.
    if (!person || (!owner.account.isEmpty() && owner.account != person->account())) return;
    owner = ownerOf(*person, owner.server, owner.orgId);
  });
  note(folder, owner);
}

bool isSame(const QString& one, const QString& other) {
  return !one.isEmpty() && one.compare(other, Qt::CaseInsensitive) == 0;
}

}  // namespace

Owner ownerOf(const Person& person, const QString& server, qint64 orgId) {
  const auto* info = person.contactInfo();
  const QString mobile = info ? info->mobile() : QString();
  return {server, orgId, person.personId(), person.account(), person.name(), mobile};
}

Owner ofFolder(const QString& folder) {
  const auto map = ownersFile().read().toMap().value(folder).toMap();
  return {map["server"].toString(),  map["orgId"].toLongLong(), map["personId"].toLongLong(),
          map["account"].toString(), map["name"].toString(),    map["mobile"].toString()};
}

void note(const QString& folder, const Owner& owner) {
  if (owner.personId <= 0) return;
  ownersFile().change([&](QVariant& all) {
    auto map = all.toMap();
    map[folder] =
        QVariantMap{{"server", owner.server},   {"orgId", owner.orgId}, {"personId", owner.personId},
                    {"account", owner.account}, {"name", owner.name},   {"mobile", owner.mobile}};
    all = map;
  });
}

// A folder belongs to whoever bears its owner's real name and has his id or login name, or comes with the
// name that he signed in with. Who has changed his real name is known by his id together with his login name,
// if people have any, or his mobile number.
QString folderOf(const Owner& user, const Accountx& account) {
  for (const auto& other : Accountx::getAllAccounts()) {  // have signed in before that was noted
    if (ofFolder(other->folder()).personId <= 0)
      note(other->folder(), {other->server(), other->orgId(), other->personId()});
  }
  QStringList folders = QDir(folders::documents()).entryList(QDir::Dirs | QDir::NoDotAndDotDot);
  folders.removeOne(account.folder());
  folders.prepend(account.folder());  // it is preferred to others like it
  QString best;
  int most = 0;
  for (const QString& folder : folders) {
    Owner owner = ofFolder(folder);
    if (owner.name.isEmpty()) askStore(folder, owner);
    // A server gives each id once, and an organisation takes its ids along when it moves.
    const bool isCountedTogether = owner.server == user.server || owner.orgId == user.orgId;
    const bool hasId = isCountedTogether && owner.personId == user.personId;
    const bool hasAccount = isSame(owner.account, user.account);
    const bool hasName = isSame(owner.name, user.name);
    const bool isHis = hasName
                           ? hasId || hasAccount || folder == account.folder()
                           : hasId && (owner.account == user.account || isSame(owner.mobile, user.mobile));
    const int shared = hasId + hasAccount + hasName;
    if (isHis && shared > most) std::tie(best, most) = std::pair(folder, shared);
  }
  if (most > 0) return best;
  const auto isInUse = [&](const QString& folder) {
    return ofFolder(folder).personId > 0 || QFileInfo(storeIn(folder)).size() > 0;
  };
  QString fresh = account.account();
  for (int number = 2; isInUse(fresh); ++number) fresh = account.account() + '-' + QString::number(number);
  return fresh;
}

}  // namespace folder_owners
