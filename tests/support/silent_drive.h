#pragma once

#include "platform/base/clock.h"
#include "platform/base/main_queue.h"
#include "platform/base/signal.h"
#include "platform/base/thread_manager.h"
#include "platform/base/timer_list.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <gtest/gtest.h>
#include <functional>

// Begins that work while all workers wait for a drive out of reach. Its progress is shown, but gives the user
// his touches back before the drive answers.
inline void withSilentDrive(const std::function<void()>& work) {
  const Signal answer;
  for (int i = 0; i < 5; ++i) ThreadManager::executeInBackgroundWithBlock([answer] { answer.wait(); });
  work();
  MainQueue::shared().runPending();
  EXPECT_TRUE(HPProgressHUD::isVisible());
  TimerList::shared().fireDue(Clock::shared().uptime() + 20);
  MainQueue::shared().runPending();
  EXPECT_FALSE(HPProgressHUD::isVisible());
  answer.set();
}
