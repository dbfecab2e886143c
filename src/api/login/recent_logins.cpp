#include "api/login/recent_logins.h"

#include "platform/base/folders.h"
#include "platform/base/property_list.h"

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
  property_list::writeFile(path(), QVariant(all.mid(0, kMost)).toList());
}

void recent_logins::remove(const QString& name) {
  QStringList all = names();
  if (all.removeAll(name) > 0) property_list::writeFile(path(), QVariant(all).toList());
}
