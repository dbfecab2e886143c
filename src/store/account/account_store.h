#pragma once

#include "platform/base/queue.h"
#include "platform/objects/object_store.h"

// The rows of the signed-in account. DbManager opens and closes the file; any thread saves and reads.
ObjectStore& accountStore();

// Ties work that may run late, such as the handler of a received packet, to the account whose store is open
// now: once another account's store is open it doesn't begin, and what has begun finds and changes nothing
// there. Until then it is the current account for the work, signed out or not.
Queue::Block forThisAccount(Queue::Block work);

// The answer to a question about what is stored at this moment. Any thread.
template <class Question>
auto readStored(const Question& question) {
  std::invoke_result_t<Question, ObjectContext&> answer{};
  accountStore().read([&](ObjectContext& context) { answer = question(context); });
  return answer;
}
