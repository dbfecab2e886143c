#pragma once

#include <array>
#include <memory>

class ScrollView;
class View;

// The two thin bars that tell where in its content a scroll view stands. They show while it moves.
class ScrollIndicators {
 public:
  std::array<bool, 2> isWanted{true, true};  // horizontal, vertical

  void show(ScrollView& scroll);
  void follow(ScrollView& scroll);  // the offset has changed
  void fade();

 private:
  std::array<std::shared_ptr<View>, 2> bars_;
};
