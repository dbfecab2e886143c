#include "platform/views/touches/touch_dispatcher.h"

#include "platform/base/delegate.h"
#include "platform/views/tree/view.h"

#include <algorithm>
#include <QLineF>

namespace {

constexpr double kTapDistance = 20;
constexpr double kClickDistance = 5;  // of the mouse in a text, where the next character is as near

bool isActive(GestureRecognizer::State state) {
  return state == GestureRecognizer::kBegan || state == GestureRecognizer::kChanged;
}

bool isWritten(View& view) { return view.isFirstResponder() && view.textInput(); }

template <class T>
bool contains(const std::vector<T>& list, const T& item) {
  return std::find(list.begin(), list.end(), item) != list.end();
}

}  // namespace

QPointF Touch::location(const View* in) const { return in ? in->fromScreen(location_) : location_; }
QPointF Touch::previousLocation(const View* in) const { return in ? in->fromScreen(previous_) : previous_; }

void TouchDispatcher::touch(int id, Touch::Phase phase, const QPointF& point, double time, bool isSecondary,
                            const HitTest& hitTest) {
  const auto known = std::find_if(tracks_.begin(), tracks_.end(),
                                  [=](const TrackPointer& track) { return track->touch->id_ == id; });
  TrackPointer track = known == tracks_.end() ? nullptr : *known;
  if (phase == Touch::Phase::kBegan) {
    if (track) touch(id, Touch::Phase::kCancelled, point, time, isSecondary, hitTest);
    View* const view = hitTest(point);
    if (!view) return;
    const bool isRefused = std::any_of(tracks_.begin(), tracks_.end(), [&](const TrackPointer& other) {
      return other->touch->view() != view &&
             (view->isExclusiveTouch() || other->touch->view()->isExclusiveTouch());
    });
    if (isRefused) return;
    const double reach = id == Touch::kMouse && isWritten(*view) ? kClickDistance : kTapDistance;
    const bool mayBeSlow =
        view->isIrrevocable() && (view->takesEveryClick() || lastView_.lock().get() != view);
    const bool isNextTap = !isSecondary && id != Touch::kByKey && time >= lastTime_ &&
                           time - lastTime_ < (mayBeSlow ? Touch::kSlowInterval : Touch::kTapInterval) &&
                           QLineF(point, lastPoint_).length() < reach;
    lastCount_ = isNextTap ? lastCount_ + 1 : 1;
    // In a series that began elsewhere, no click was meant for this view.
    const bool isWanted = lastCount_ == 1 || (lastView_.lock().get() == view &&
                                              (view->takesEveryClick() || view->isFirstResponder()));
    track = std::make_shared<Track>();
    track->touch = std::make_shared<Touch>();
    Touch& touch = *track->touch;
    touch.id_ = id;
    touch.tapCount_ = lastCount_;
    touch.isSecondary_ = isSecondary;
    // The ring moves with what it is around.
    touch.isStray_ = !isWanted || (id != Touch::kByKey && !view->standsStill());
    touch.view_ = ref(view);
    touch.location_ = touch.previous_ = track->start = point;
    if (lastCount_ == 1) lastView_ = touch.view_;
    touch.timestamp_ = time;
    tracks_.push_back(track);
    return begin(track);
  }
  if (!track) return;
  Touch& touch = *track->touch;
  touch.previous_ = touch.location_;
  touch.location_ = point;
  touch.timestamp_ = time;
  View& view = *touch.view_;
  switch (phase) {
    case Touch::Phase::kMoved:
      feed(*track, &GestureRecognizer::touchesMoved);
      if (track->view == Track::kTold) view.touchesMoved(touch);
      return;
    case Touch::Phase::kEnded:
      // After a drag, or a click that came too early for what it met, the next click may count at once.
      if (id == Touch::kByKey || QLineF(point, track->start).length() >= kTapDistance) {
        lastTime_ = -1;
      } else if (!touch.isSecondary_ && (touch.tapCount_ > 1 || !touch.isStray_)) {
        lastPoint_ = point;
        lastTime_ = time;
      }
      feed(*track, &GestureRecognizer::touchesEnded);
      if (track->view == Track::kWaiting) tellView(*track);
      if (std::exchange(track->view, Track::kDone) == Track::kTold) view.touchesEnded(touch);
      return end(track);
    case Touch::Phase::kCancelled:
      feed(*track, &GestureRecognizer::touchesCancelled);
      cancelView(*track);
      return end(track);
    default:
      return;
  }
}

void TouchDispatcher::begin(const TrackPointer& track) {
  Touch& touch = *track->touch;
  double delay = 0;
  for (View* view = touch.view(); view; view = view->superview()) {
    if (view != touch.view()) delay = std::max(delay, view->touchDelay());
    const auto gestures = view->gestureRecognizers();
    for (const auto& gesture : gestures) {
      if (!gesture->isEnabled_ || gesture->held_) continue;
      if (gesture->state_ != GestureRecognizer::kPossible && !isActive(gesture->state_)) continue;
      if (!gesture->wantsTouch(touch)) continue;
      if (!ask(gesture->delegate, &GestureDelegate::shouldReceiveTouch, true, *gesture, touch)) continue;
      gesture->touches_.push_back(track->touch);
      track->recognizers.push_back(gesture);
      if (!contains(live_, gesture)) live_.push_back(gesture);
    }
  }
  // A drag in a text that is being written is no scroll: it selects, from where it began.
  if (isWritten(*touch.view())) delay = 0;
  feed(*track, &GestureRecognizer::touchesBegan);
  if (touch.isSecondary_ || touch.isStray_) track->view = Track::kDone;
  if (track->view != Track::kWaiting) return;
  if (delay <= 0) return tellView(*track);
  track->delay = Timer::once(delay, [this, weak = std::weak_ptr(track)] {
    if (auto waiting = weak.lock(); waiting && waiting->view == Track::kWaiting) tellView(*waiting);
  });
}

void TouchDispatcher::feed(Track& track, void (GestureRecognizer::*phase)(Touch&)) {
  const auto recognizers = track.recognizers;
  for (const auto& recognizer : recognizers) {
    const bool isWatching =
        recognizer->state_ == GestureRecognizer::kPossible || isActive(recognizer->state_);
    if (isWatching && contains(recognizer->touches_, track.touch)) ((*recognizer).*phase)(*track.touch);
  }
}

void TouchDispatcher::tellView(Track& track) {
  View& view = *track.touch->view_;
  const bool isSecond = std::any_of(tracks_.begin(), tracks_.end(), [&](const TrackPointer& other) {
    return other.get() != &track && other->view == Track::kTold && other->touch->view() == &view;
  });
  if (isSecond && !view.isMultipleTouchEnabled()) {
    track.view = Track::kDone;
    return;
  }
  track.view = Track::kTold;
  view.touchesBegan(*track.touch);
}

void TouchDispatcher::end(const TrackPointer& track) {
  std::erase(tracks_, track);
  for (const auto& recognizer : track->recognizers) {
    std::erase(recognizer->touches_, track->touch);
    resetIfDone(*recognizer);
  }
}

void TouchDispatcher::cancelView(const GestureRecognizer& recognizer) {
  const auto tracks = tracks_;
  for (const auto& track : tracks) {
    if (contains(recognizer.touches_, track->touch)) cancelView(*track);
  }
}

void TouchDispatcher::cancelView(Track& track) {
  if (std::exchange(track.view, Track::kDone) != Track::kTold) return;
  track.touch->view_->touchesCancelled(*track.touch);
}

void TouchDispatcher::viewLeft(View& view) {
  for (const auto& track : std::vector(tracks_)) {
    if (track->touch->view() == &view) cancelView(*track);
  }
  for (const auto& recognizer : std::vector(live_)) {
    const bool isWatching =
        recognizer->state_ == GestureRecognizer::kPossible || isActive(recognizer->state_);
    if (isWatching && recognizer->view_ == &view) recognizer->giveUp();
  }
}

void TouchDispatcher::forgetPresses(const View& view) {
  for (const auto& track : std::vector(tracks_)) {
    if (!track->touch->view()->isDescendantOf(&view)) continue;
    if (track->view == Track::kWaiting) track->view = Track::kDone;
    cancelView(*track);
  }
  for (const auto& recognizer : std::vector(live_)) {
    const bool isInside = recognizer->view_ && recognizer->view_->isDescendantOf(&view);
    if (isInside && recognizer->state_ == GestureRecognizer::kPossible) recognizer->giveUp();
  }
}

bool TouchDispatcher::isPressed(const View& view) const {
  return std::ranges::any_of(tracks_, [&view](const TrackPointer& track) {
    return track->view != Track::kDone && track->touch->view()->isDescendantOf(&view);
  });
}

void TouchDispatcher::recognizerMoved(GestureRecognizer& recognizer, GestureRecognizer::State state) {
  const auto kept = recognizer.shared_from_this();
  if (isActive(recognizer.state_)) {
    recognizer.state_ = state;
    if (state != GestureRecognizer::kFailed) recognizer.report();
    if (!isActive(recognizer.state_)) releaseHeld();
  } else if (recognizer.state_ == GestureRecognizer::kPossible) {
    if (state == GestureRecognizer::kFailed || state == GestureRecognizer::kCancelled) {
      recognizer.state_ = GestureRecognizer::kFailed;
      recognizer.held_ = GestureRecognizer::kPossible;
      releaseHeld();
    } else if (isWaiting(recognizer)) {
      recognizer.held_ = state;
    } else {
      recognize(recognizer, state);
    }
  }
  resetIfDone(recognizer);
}

void TouchDispatcher::recognize(GestureRecognizer& recognizer, GestureRecognizer::State state) {
  recognizer.held_ = GestureRecognizer::kPossible;
  const auto others = live_;
  bool mayBegin = recognizer.view_ && recognizer.view_->gestureRecognizerShouldBegin(recognizer) &&
                  ask(recognizer.delegate, &GestureDelegate::shouldBegin, true, recognizer);
  for (const auto& other : others) {
    if (!mayBegin) break;
    if (other.get() == &recognizer || !isActive(other->state_) || !shareTouch(*other, recognizer)) continue;
    mayBegin = !other->canPrevent(recognizer) || goTogether(recognizer, *other);
  }
  if (!mayBegin) {
    recognizer.state_ = GestureRecognizer::kFailed;
    return releaseHeld();
  }
  recognizer.state_ = state;
  for (const auto& other : others) {
    if (other.get() == &recognizer || other->state_ != GestureRecognizer::kPossible) continue;
    const bool hasLost = other->held_ ? awaits(*other, recognizer)
                                      : shareTouch(*other, recognizer) && recognizer.canPrevent(*other) &&
                                            !goTogether(recognizer, *other);
    if (!hasLost) continue;
    other->state_ = GestureRecognizer::kFailed;
    other->held_ = GestureRecognizer::kPossible;
    resetIfDone(*other);
  }
  if (recognizer.cancelsTouchesInView) cancelView(recognizer);
  recognizer.report();
  releaseHeld();
}

bool TouchDispatcher::shareTouch(const GestureRecognizer& one, const GestureRecognizer& other) {
  return std::any_of(one.touches_.begin(), one.touches_.end(),
                     [&](const auto& touch) { return contains(other.touches_, touch); });
}

bool TouchDispatcher::goTogether(GestureRecognizer& one, GestureRecognizer& other) {
  return ask(one.delegate, &GestureDelegate::shouldRecognizeSimultaneously, false, one, other) ||
         ask(other.delegate, &GestureDelegate::shouldRecognizeSimultaneously, false, other, one);
}

bool TouchDispatcher::awaits(GestureRecognizer& one, GestureRecognizer& other) {
  const bool isListed = std::any_of(one.awaited_.begin(), one.awaited_.end(),
                                    [&](const auto& awaited) { return awaited.lock().get() == &other; });
  return isListed || ask(one.delegate, &GestureDelegate::shouldRequireFailure, false, one, other) ||
         ask(other.delegate, &GestureDelegate::shouldBeRequiredToFail, false, other, one);
}

bool TouchDispatcher::isWaiting(GestureRecognizer& recognizer) const {
  return std::any_of(live_.begin(), live_.end(), [&](const Recognizer& other) {
    return other.get() != &recognizer && other->state_ == GestureRecognizer::kPossible &&
           awaits(recognizer, *other);
  });
}

void TouchDispatcher::releaseHeld() {
  const auto recognizers = live_;
  for (const auto& recognizer : recognizers) {
    if (!recognizer->held_ || isWaiting(*recognizer)) continue;
    recognize(*recognizer, recognizer->held_);
    resetIfDone(*recognizer);
  }
}

void TouchDispatcher::resetIfDone(GestureRecognizer& recognizer) {
  const bool isOver = recognizer.state_ != GestureRecognizer::kPossible && !isActive(recognizer.state_);
  if (isOver && recognizer.touches_.empty()) forget(recognizer);
}

void TouchDispatcher::forget(GestureRecognizer& recognizer) {
  const auto kept = recognizer.shared_from_this();
  for (const auto& track : tracks_) std::erase(track->recognizers, kept);
  std::erase(live_, kept);
  recognizer.touches_.clear();
  recognizer.state_ = recognizer.held_ = GestureRecognizer::kPossible;
  recognizer.reset();
}
