#pragma once

#include "platform/objects/object_store.h"

// The rows of the signed-in account. DbManager opens and closes the file; any thread saves and reads.
ObjectStore& accountStore();

// The answer to a question about what is stored at this moment. Any thread.
template <class Question>
auto readStored(const Question& question) {
  std::invoke_result_t<Question, ObjectContext&> answer{};
  accountStore().read([&](ObjectContext& context) { answer = question(context); });
  return answer;
}
