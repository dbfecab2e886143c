#include "protocol/session/engine/transaction_list.h"

#include "platform/base/clock.h"

#include <atomic>
#include <ranges>

namespace {

// Longer than a request can wait for its session, travel, and be worked on. A server that says nothing for so
// long has lost it, and the user may try again.
constexpr double kPatience = 60;

}  // namespace

TransactionList& TransactionList::getInstance() {
  static auto* list = new TransactionList;  // handlers may still answer while the program ends
  return *list;
}

quint32 TransactionList::createTransId() {
  static std::atomic<quint32> last{0};
  quint32 id = ++last;
  while (id == 0) id = ++last;
  return id;
}

void TransactionList::addData(std::any data, quint32 transid) {
  std::lock_guard lock(mutex_);
  entries_.try_emplace(transid, std::move(data), Clock::shared().uptime() + kPatience);
}

std::optional<TransactionList::Transaction> TransactionList::getTransaction(quint32 transid) {
  std::lock_guard lock(mutex_);
  auto entry = entries_.extract(transid);
  if (!entry) return std::nullopt;
  return Transaction{QString::number(transid), std::move(entry.mapped().data)};
}

std::any TransactionList::lookUp(quint32 transid) {
  std::lock_guard lock(mutex_);
  const auto entry = entries_.find(transid);
  return entry == entries_.end() ? std::any() : entry->second.data;
}

void TransactionList::removeTransaction(quint32 transid) {
  std::lock_guard lock(mutex_);
  entries_.erase(transid);
}

void TransactionList::findPending(const std::function<bool(const std::any&)>& accepts) {
  std::lock_guard lock(mutex_);
  const double now = Clock::shared().uptime();
  for (const Entry& entry : entries_ | std::views::values | std::views::reverse) {
    if (entry.patience > now && accepts(entry.data)) return;
  }
}

void TransactionList::giveUp() {
  std::lock_guard lock(mutex_);
  const double now = Clock::shared().uptime();
  std::erase_if(entries_, [now](const auto& entry) { return entry.second.patience + kPatience < now; });
  for (Entry& entry : entries_ | std::views::values) entry.patience = std::min(entry.patience, now);
}
