#include "api/accountx.h"

#include "api/account_scope.h"
#include "api/route_hosts.h"
#include "api/shell.h"
#include "directory/person.h"
#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/base/late_file.h"
#include "platform/base/main_queue.h"
#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/object_context.h"
#include "protocol/session/network/server_info.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "utilities/data_util.h"
#include "utilities/text.h"
#include "utilities/utility.h"

#include <QDir>

namespace {

std::mutex mutex;
std::shared_ptr<Accountx> current;

// The list of those who have signed in.
LateFile& accountsFile() {
  static auto* const file = new LateFile("accountPlist.plist");
  return *file;
}

}  // namespace

Accountx::Ptr Accountx::currentAccount() {
  if (auto scoped = AccountScope::account()) return scoped;
  std::lock_guard lock(mutex);
  if (!current) current = std::make_shared<Accountx>();
  return current;
}

void Accountx::setCurrentAccount(Ptr account) {
  std::lock_guard lock(mutex);
  current = std::move(account);
}

void Accountx::setMode(int mode) {
  std::lock_guard lock(mutex_);
  if (values_.mode != 0 && values_.mode != mode) values_.isChangeMode = true;
  values_.mode = mode;
}

void Accountx::changeType(unsigned clear, unsigned bits) {
  {
    std::lock_guard lock(mutex_);
    type_ = (type_ & ~clear) | bits;
  }
  runOnMain([] { Shell::shared()->setType(currentAccount()->type()); });
}

void Accountx::setPcSessionId(quint64 pcSessionId) {
  {
    std::lock_guard lock(mutex_);
    if (pcSessionId_ == pcSessionId) return;
    pcSessionId_ = pcSessionId;
  }
  postNotification(kPcSessionIdChanged, pcSessionId);
}

template <class T>
T* Accountx::onlyRow(ObjectId& id) const {
  auto& context = accountStore().main();
  if (T* row = id.isNull() ? nullptr : context.object<T>(id)) return row;
  T* row = context.first<T>();
  id = row ? row->objectID() : ObjectId();
  return row;
}

SystemSetting* Accountx::setting() const { return onlyRow<SystemSetting>(setting_); }

MobilePrivilege* Accountx::mobilePriv() const { return onlyRow<MobilePrivilege>(mobilePriv_); }

Person* Accountx::person() const {
  return person_.isNull() ? nullptr : accountStore().main().object<Person>(person_);
}

Person* Accountx::personIn(ObjectContext& context) const {
  return personId() > 0 ? context.first<Person>({"personId = %lld", personId()}) : nullptr;
}

Person* Accountx::setupPerson() {
  Person* person = personIn(accountStore().main());
  if (!person) return nullptr;  // a store that can't be read just now has him all the same
  person_ = person->objectID();
  setDomainName(person->domainName());
  return person;
}

void Accountx::setupServerModeAndOhter() {
  const auto& server = ServerInfo::shareInstance();
  setServerMode(server.serverMode());
  // Once signed in, the directory tells who one is; what is written meanwhile would be somebody else's.
  if (!person()) setPersonId(server.personId());
  setOrgId(server.orgId());
}

void Accountx::didLogin(quint32 lastLoginTime, int mode) {
  const auto& servers = ServerInfo::shareInstance();
  setServer(servers.hostAtIndex(ServerInfo::kImServer) + ':' +
            QString::number(servers.portAtIndex(ServerInfo::kImServer)));
  setLastLoginTime(lastLoginTime);
  setMode(mode);
}

QString Accountx::currentDomain() {
  const auto account = currentAccount();
  const QString domain = account->domainName();
  return text::trim(text::isNullString(domain) ? account->account().section('@', 1) : domain);
}

QString Accountx::folder() const {
  const QString own = get(values_.folder);
  return own.isEmpty() ? account() : own;
}

QString Accountx::accountPath() const { return files::pathInside(folders::documents(), folder()); }

QString Accountx::filePathWithKFolder(const QString& folder) const { return this->folder() + '/' + folder; }

QString Accountx::absoluteFilePathWithKFolder(const QString& folder) const {
  const QString path = accountPath();
  return path.isNull() ? path : path + '/' + folder;
}

QString Accountx::currentFolder(const QString& folder) {
  return currentAccount()->absoluteFilePathWithKFolder(folder);
}

QString Accountx::recvAudioPath() { return Utility::md5(currentAccount()->folder()) + "/audio"; }

QString Accountx::absoluteRecvAudioPath() { return folders::documents() + '/' + recvAudioPath(); }

bool Accountx::checkAccountFolder() const {
  const QString path = accountPath();
  if (path.isNull()) return false;
  bool areThere = QDir().mkpath(folders::documents() + '/' + Utility::md5(folder()) + "/audio");
  for (const char* folder : {"doc",
                             "image",
                             "thumb",
                             "audio",
                             "video",
                             "other",
                             "head",
                             "fileImage",
                             "music",
                             "emotion",
                             "emotionThumb",
                             "circle/headerImage",
                             "circle/attachThumb",
                             "circle/attach",
                             "ad",
                             "locationImage",
                             "affiche/contentImage",
                             "affiche/att",
                             "import",
                             "background"}) {
    areThere = QDir(path).mkpath(folder) && areThere;
  }
  return areThere;
}

// One list for reading and writing.
template <class Visitor>
void Accountx::visit(Values& values, Visitor visitor) {
  visitor("account", values.account);
  visitor("folder", values.folder);
  visitor("server", values.server);
  visitor("name", values.name);
  visitor("personId", values.personId);
  visitor("orgId", values.orgId);
  visitor("serverMode", values.serverMode);
  visitor("mode", values.mode);
  visitor("isChangeMode", values.isChangeMode);
  visitor("proType", values.proType);
  visitor("lastLoginTime", values.lastLoginTime);
  visitor("isPublicGroupPriv", values.isPublicGroupPriv);
  visitor("isClickHelp", values.isClickHelp);
  visitor("keepPassword", values.keepPassword);
  visitor("lastCloseBanner", values.lastCloseBanner);
}

QList<Accountx::Ptr> Accountx::getAllAccounts() {
  QList<Ptr> accounts;
  for (const auto& entry : accountsFile().read().toList()) {
    const auto map = entry.toMap();
    auto account = std::make_shared<Accountx>();
    visit(account->values_,
          [&]<class T>(const char* key, T& value) { value = map.value(key).template value<T>(); });
    if (account->account().isEmpty()) continue;
    account->setPassword(Keychain::shared().text(kKeychainService, account->name()));
    accounts.append(account);
  }
  return accounts;
}

QVariantMap Accountx::entry() const {
  QVariantMap map;
  auto values = get(values_);
  visit(values, [&](const char* key, auto& value) { map.insert(key, QVariant::fromValue(value)); });
  if (!values.lastCloseBanner.isValid()) map.remove("lastCloseBanner");  // the file knows no such date
  return map;
}

void Accountx::moveToAccountxPlist() {
  // Never over newer ones.
  QFile::rename(folders::documents() + "/accountPlist.plist", folders::conf() + "/accountPlist.plist");
}

void Accountx::saveAllAccount(const QList<Ptr>& accounts) {
  QVariantList entries;
  for (const auto& account : accounts) entries.append(account->entry());
  accountsFile().write(entries);
}

void Accountx::waitUntilSaved() { LateFile::waitUntilWritten(); }

Accountx::Ptr Accountx::savedAccountWithName(const QString& name) {
  for (const auto& account : getAllAccounts()) {
    if (account->name() == name) return account;
  }
  return nullptr;
}

void Accountx::saveToFile() const {
  accountsFile().change([own = entry()](QVariant& list) {
    QVariantList entries = list.toList();
    const auto isOwn = [&](const QVariant& other) { return other.toMap()["account"] == own["account"]; };
    const auto known = std::ranges::find_if(entries, isOwn);
    known == entries.end() ? entries.append(own) : void(*known = own);
    list = entries;
  });
}

QString Accountx::serverHostWithAccount(const Ptr& account) {
  const auto& settings = UserDefaults::standard();
  const QString host = settings.text(kServerHost);
  if (!host.isEmpty()) return host;
  QHash<QString, QString> hosts;  // by domain; under the empty one, that of all others
  for (const QString& entry : kRouteHosts.list())
    hosts.insert(entry.section('=', -2, -2).trimmed().toLower(), entry.section('=', -1).trimmed());
  const QString key = !account                       ? QString()
                      : account->account().isEmpty() ? account->name()
                                                     : account->account();
  return hosts.value(key.section('@', 1), hosts.value(""));
}

int Accountx::serverPortWithAccount(const Ptr&) {
  auto& settings = UserDefaults::standard();
  if (settings.text(kServerPort).isEmpty()) settings.set(kServerPort, "80");
  return settings.text(kServerPort).toInt();
}
