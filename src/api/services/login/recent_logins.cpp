#include "api/services/login/recent_logins.h"

#include "platform/base/keychain.h"
#include "platform/base/late_file.h"
#include "utilities/data_util.h"

namespace {

LateFile& namesFile() {
  static auto* const file = new LateFile("recentLogin.plist");
  return *file;
}

}  // namespace

QStringList recent_logins::names() { return namesFile().read().toStringList(); }

void recent_logins::put(const QString& name) {
  QStringList all = names();
  all.removeAll(name);
  all.prepend(name);
  // No screen names them any more, so nobody could take their passwords away.
  for (const QString& forgotten : all.mid(kMost)) Keychain::shared().remove(kKeychainService, forgotten);
  namesFile().write(QVariant(all.mid(0, kMost)).toList());
}

void recent_logins::remove(const QString& name) {
  QStringList all = names();
  if (all.removeAll(name) > 0) namesFile().write(QVariant(all).toList());
}
