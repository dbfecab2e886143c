#include "ui_kit/xin_block_timer.h"

#include "platform/base/manual_clock.h"

#include <gtest/gtest.h>

TEST(XINBlockTimer, AddsUpAllRuns) {
  ManualClock clock;
  const auto work = [&] { clock.advance(2); };
  EXPECT_NEAR(XINBlockTimer::timeBlock(work, "three", true, 3), 6, 0.001);
  EXPECT_NEAR(XINBlockTimer::timeBlock(work, "none", true, -1), 0, 0.001);
}
