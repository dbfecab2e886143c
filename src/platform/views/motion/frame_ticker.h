#pragma once

#include <functional>
#include <memory>

// Calls a block before every frame, 60 times a second, for whatever moves by steps of its own (a fling, a
// running GIF). It stops when told or with this object.
class FrameTicker {
 public:
  FrameTicker();
  ~FrameTicker();
  FrameTicker(const FrameTicker&) = delete;
  FrameTicker& operator=(const FrameTicker&) = delete;

  // `uptime` is the clock's; the first call comes with the next frame. Starting again replaces the block.
  void start(std::function<void(double uptime)> tick);
  void stop();
  bool isRunning() const;

 private:
  friend class FrameLoop;
  struct State;
  std::shared_ptr<State> state_;
};
