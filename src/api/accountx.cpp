#include "api/accountx.h"

#include "platform/base/files.h"
#include "platform/base/folders.h"
#include "utilities/text.h"

namespace {

std::mutex mutex;
std::shared_ptr<Accountx> current;

}  // namespace

std::shared_ptr<Accountx> Accountx::currentAccount() {
  std::lock_guard lock(mutex);
  if (!current) current = std::make_shared<Accountx>();
  return current;
}

void Accountx::setCurrentAccount(std::shared_ptr<Accountx> account) {
  std::lock_guard lock(mutex);
  current = std::move(account);
}

QString Accountx::accountPath() const { return files::pathInside(folders::documents(), account()); }

QString Accountx::currentDomain() {
  const auto account = currentAccount();
  const QString domain = account->domainName();
  return text::trim(text::isNullString(domain) ? account->account().section('@', 1) : domain);
}
