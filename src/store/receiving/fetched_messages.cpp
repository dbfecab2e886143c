#include "store/receiving/fetched_messages.h"

#include "store/account/account_store.h"

FetchedMessages& FetchedMessages::shared() {
  static FetchedMessages messages;
  return messages;
}

size_t FetchedMessages::put(quint64 recvSid, std::shared_ptr<Parser> message) {
  const quint32 opening = accountStore().opening();
  std::lock_guard lock(mutex_);
  if (std::exchange(opening_, opening) != opening) messages_.clear();
  messages_.insert_or_assign(recvSid, std::move(message));
  return messages_.size();
}

FetchedMessages::Messages FetchedMessages::take() {
  const quint32 opening = accountStore().opening();
  std::lock_guard lock(mutex_);
  Messages messages = std::exchange(messages_, {});
  return opening == opening_ ? messages : Messages();
}
