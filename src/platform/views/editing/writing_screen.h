#pragma once

#include <memory>

class View;

// A screen on which one writes without going to a field first, wherever the keys are. The input method has to
// know that before the first letter, or that one stands there as it was typed.
class WritingScreen {
 public:
  virtual ~WritingScreen() = default;

  virtual std::shared_ptr<View> fieldToWriteIn() const = 0;  // null when nothing can be written
};
