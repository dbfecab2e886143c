#pragma once

#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/touches/gesture_recognizer.h"

// Moves a row's content sideways, inside a table that scrolls up and down.
class RJCellScrollView : public ScrollView {
 public:
  RJCellScrollView();

  // Asked once the drag is known to be this view's.
  std::function<bool(bool isToLeft)> mayBeginDragging;

  bool wheelTurned(const Wheel& wheel) override;
  bool gestureRecognizerShouldBegin(GestureRecognizer& recognizer) override;

 private:
  bool goesAlongWith(const GestureRecognizer& other) const;

  std::shared_ptr<GestureDelegate> answers_ = std::make_shared<GestureDelegate>();
};
