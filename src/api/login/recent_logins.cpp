#include "api/login/recent_logins.h"

#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/base/property_list.h"
#include "utilities/data_util.h"

namespace {

QString path() { return folders::conf() + "/recentLogin.plist"; }

}  // namespace

QStringList recent_logins::names() {
  return property_list::readFile(path()).value_or(QVariant()).toStringList();
}

void recent_logins::put(const QString& name) {
  QStringList all = names();
  all.removeAll(name);
  all.prepend(name);
  // No screen names them any more, so nobody could take their passwords away.
  for (const QString& forgotten : all.mid(kMost)) Keychain::shared().remove(kKeychainService, forgotten);
  property_list::writeFile(path(), QVariant(all.mid(0, kMost)).toList());
}

void recent_logins::remove(const QString& name) {
  QStringList all = names();
  if (all.removeAll(name) > 0) property_list::writeFile(path(), QVariant(all).toList());
}
