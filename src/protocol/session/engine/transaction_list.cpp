#include "protocol/session/engine/transaction_list.h"

#include <atomic>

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
  const QString key = QString::number(transid);
  if (!entries_.contains(key)) entries_.insert(key, std::move(data));
}

std::optional<TransactionList::Transaction> TransactionList::getTransaction(quint32 transid) {
  std::lock_guard lock(mutex_);
  auto entry = entries_.find(QString::number(transid));
  if (entry == entries_.end()) return std::nullopt;
  Transaction transaction{entry.key(), std::move(entry.value())};
  entries_.erase(entry);
  return transaction;
}

void TransactionList::removeTransaction(quint32 transid) {
  std::lock_guard lock(mutex_);
  entries_.remove(QString::number(transid));
}
