#include "transfer/avatars/avatar_list.h"

#include "transfer/avatars/avatar_operation.h"

#include <algorithm>

AvatarList& AvatarList::getInstance() {
  static auto* list = new AvatarList;  // its operation may outlast main()
  return *list;
}

void AvatarList::push(const QString& domain, qint64 avatarId) {
  if (domain.isNull()) return;
  std::lock_guard lock(mutex_);
  const bool isServed = operation_ && !operation_->isCancelled();
  if (!isServed) clear();
  if (givenUp_.contains({domain.trimmed(), avatarId})) return;
  auto own = std::ranges::find(domains_, domain.trimmed(), &Domain::name);
  if (own == domains_.end()) own = domains_.insert(own, {domain.trimmed()});
  if (own->ids.contains(avatarId)) return;
  own->ids.append(avatarId);
  if (isServed) return operation_->didAddObject();
  operation_ = AvatarOperation::withAvatarTypeDown();
  AvatarOperation::queue().add(operation_);
}

std::optional<AvatarList::Entry> AvatarList::pop() const {
  std::lock_guard lock(mutex_);
  if (domains_.isEmpty()) return std::nullopt;
  return Entry{domains_.first().name, domains_.first().ids.last()};
}

void AvatarList::removeAvatarId(qint64 avatarId, const QString& domain) {
  std::lock_guard lock(mutex_);
  const auto own = std::ranges::find(domains_, domain, &Domain::name);
  if (own == domains_.end()) return;
  own->ids.removeOne(avatarId);
  if (own->ids.isEmpty()) domains_.erase(own);
}

void AvatarList::giveUp(const Entry& entry) {
  removeAvatarId(entry.avatarId, entry.domain);
  std::lock_guard lock(mutex_);
  givenUp_.insert({entry.domain, entry.avatarId});
}

void AvatarList::operationDidEnd(const AvatarOperation& operation) {
  std::lock_guard lock(mutex_);
  if (operation_.get() != &operation) return;
  operation_.reset();
  clear();
}

void AvatarList::clear() {
  domains_.clear();
  givenUp_.clear();
}
