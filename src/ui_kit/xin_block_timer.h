#pragma once

#include <functional>
#include <QString>

// How long something takes, for the people who make it faster. Any thread.
class XINBlockTimer {
 public:
  // Runs the block that many times and gives the seconds of all runs; logs them unless silent.
  static double timeBlock(const std::function<void()>& block, const QString& name = {}, bool silent = false,
                          int repeat = 1);
};
