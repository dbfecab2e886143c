#include "ui_kit/swipe/ui_scroll_view_gesture_recognizer_delegate.h"

#include "platform/base/delegate.h"
#include "platform/views/scrolling/scroll_view.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"

#include <algorithm>

UIScrollViewGestureRecognizerDelegate::UIScrollViewGestureRecognizerDelegate(ScrollView& view) {
  for (const auto& recognizer : view.gestureRecognizers()) {
    if (recognizer == view.panGestureRecognizer()) continue;
    const GestureRecognizer& known = *recognizer;
    if (!recognizer->delegate.expired()) oringeDelegateDictionary_[typeid(known)] = recognizer->delegate;
    recognizer->delegate = answers_;
  }
  answers_->shouldReceiveTouch = [this](GestureRecognizer&, Touch& touch) {
    return std::ranges::none_of(exlutionViews, [&](const std::shared_ptr<View>& view) {
      return view->superview() && view->frame().contains(touch.location(view->superview()));
    });
  };
  answers_->shouldBegin = [this](GestureRecognizer& recognizer) {
    return ask(formerOf(recognizer), &GestureDelegate::shouldBegin, true, recognizer);
  };
  using Pairwise = std::function<bool(GestureRecognizer&, GestureRecognizer&)> GestureDelegate::*;
  for (const Pairwise question :
       {&GestureDelegate::shouldRecognizeSimultaneously, &GestureDelegate::shouldRequireFailure,
        &GestureDelegate::shouldBeRequiredToFail}) {
    answers_.get()->*question = [this, question](GestureRecognizer& recognizer, GestureRecognizer& other) {
      return ask(formerOf(recognizer), question, false, recognizer, other);
    };
  }
}

std::weak_ptr<GestureDelegate> UIScrollViewGestureRecognizerDelegate::formerOf(
    const GestureRecognizer& recognizer) const {
  const auto former = oringeDelegateDictionary_.find(typeid(recognizer));
  return former == oringeDelegateDictionary_.end() ? std::weak_ptr<GestureDelegate>() : former->second;
}
