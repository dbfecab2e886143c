#include "store/receiving/portion_size.h"

#include "platform/base/clock.h"

#include <algorithm>

namespace {

constexpr int kFewest = 5;
constexpr int kGrowth = 10;         // one quick portion says little about the next
constexpr double kLongestWait = 1;  // in seconds

}  // namespace

void PortionSize::didBegin() { began_ = Clock::shared().uptime(); }

void PortionSize::didEnd() {
  const double took = Clock::shared().uptime() - began_;
  const double growth = std::min(kLongestWait / std::max(took, 0.001), double(kGrowth));
  count_ = std::clamp(int(count_ * growth), kFewest, most_);
}
