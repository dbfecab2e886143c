#pragma once

#include "platform/views/touches/gesture_recognizer.h"

#include <typeindex>
#include <unordered_map>

class ScrollView;

// Keeps the gestures of a scroll view, all but its own drag, off certain views in it: a button that lies on a
// table, for example. Everything else it leaves to whoever decided before. Keep it as long as the scroll
// view.
class UIScrollViewGestureRecognizerDelegate {
 public:
  explicit UIScrollViewGestureRecognizerDelegate(ScrollView& view);

  std::vector<std::shared_ptr<View>> exlutionViews;

 private:
  std::weak_ptr<GestureDelegate> formerOf(const GestureRecognizer& recognizer) const;

  // By the recognizer's class; the last one counts.
  std::unordered_map<std::type_index, std::weak_ptr<GestureDelegate>> oringeDelegateDictionary_;
  std::shared_ptr<GestureDelegate> answers_ = std::make_shared<GestureDelegate>();
};
