#pragma once

#include "platform/base/timer.h"

#include <functional>

// The time from the question for the directory to its last list, which the lists of people show as a refresh.
// Main thread.
class DirectoryWait {
 public:
  std::function<void(bool succeeded)> didEnd;

  void begin();
  void end(bool succeeded);
  bool isOn() const { return isOn_; }
  // Any packet has been handled. Whether the directory is complete with it, be it after the wait's end.
  bool didHandle(quint16 cmd);

 private:
  void waitForMore();

  bool isOn_ = false;
  bool isIncomplete_ = false;
  Timer patience_;  // for the next piece
};
