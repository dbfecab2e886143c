#include "platform/views/motion/frame_ticker.h"

#include "platform/base/clock.h"
#include "platform/base/timer.h"

#include <vector>

struct FrameTicker::State {
  std::function<void(double)> tick;
};

// One timer serves all tickers, so that everything moves in the same step.
class FrameLoop {
 public:
  static FrameLoop& shared() {
    static FrameLoop* loop = new FrameLoop;
    return *loop;
  }

  void add(std::shared_ptr<FrameTicker::State> state) {
    // A timer that has missed its moment belonged to another clock.
    const double uptime = Clock::shared().uptime();
    if (states_.empty() || uptime < last_ || uptime > last_ + 1) {
      last_ = uptime;
      timer_ = Timer::repeating(1 / 60.0, [this] { tick(); });
    }
    states_.push_back(std::move(state));
  }

  void remove(const std::shared_ptr<FrameTicker::State>& state) {
    std::erase(states_, state);
    if (states_.empty()) timer_.stop();
  }

 private:
  void tick() {
    const double uptime = last_ = Clock::shared().uptime();
    const auto states = states_;
    for (const auto& state : states) {
      const auto block = state->tick;  // it may replace or stop itself
      if (block) block(uptime);
    }
  }

  std::vector<std::shared_ptr<FrameTicker::State>> states_;
  Timer timer_;
  double last_ = 0;
};

FrameTicker::FrameTicker() = default;
FrameTicker::~FrameTicker() { stop(); }

void FrameTicker::start(std::function<void(double)> tick) {
  stop();
  state_ = std::make_shared<State>(State{std::move(tick)});
  FrameLoop::shared().add(state_);
}

void FrameTicker::stop() {
  if (!state_) return;
  state_->tick = nullptr;
  FrameLoop::shared().remove(state_);
  state_.reset();
}

bool FrameTicker::isRunning() const { return state_ != nullptr; }
