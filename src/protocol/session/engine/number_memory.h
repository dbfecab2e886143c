#pragma once

#include <algorithm>
#include <array>
#include <QtGlobal>

// The last numbers that the other side has used. One that comes again belongs to a packet whose
// acknowledgement was lost, or that the network has doubled.
class NumberMemory {
 public:
  // False when the number was there already.
  bool add(quint32 number) {
    const auto end = numbers_.begin() + std::min(count_, numbers_.size());
    if (std::find(numbers_.begin(), end, number) != end) return false;
    numbers_[count_++ % numbers_.size()] = number;
    return true;
  }
  void clear() { count_ = 0; }

 private:
  std::array<quint32, 256> numbers_{};
  size_t count_ = 0;
};
