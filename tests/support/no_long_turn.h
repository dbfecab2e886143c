#pragma once

#include "platform/base/turn.h"

#include <gtest/gtest.h>

// While it lives, nothing may hold the main thread for long. It counts what the processor has worked there,
// so neither a busy machine nor a slow disk fails a test. What it works under a sanitizer says nothing.
class NoLongTurn {
 public:
  explicit NoLongTurn(double most = 0.2) : most_(most) {
    Turn::watch();
    Turn::takeLongest();
  }
  ~NoLongTurn() {
    const auto longest = Turn::takeLongest();
    if (!kIsSanitized) EXPECT_LT(longest.processorSeconds, most_) << qPrintable(longest.work);
  }
  NoLongTurn(const NoLongTurn&) = delete;
  NoLongTurn& operator=(const NoLongTurn&) = delete;

 private:
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
  static constexpr bool kIsSanitized = true;
#else
  static constexpr bool kIsSanitized = false;
#endif
  const double most_;
};
