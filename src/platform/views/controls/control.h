#pragma once

#include "platform/views/tree/view.h"

#include <array>

// What can happen to a control.
enum class ControlEvent {
  kTouchDown,
  kTouchDownRepeat,
  kTouchDragInside,
  kTouchDragOutside,
  kTouchDragEnter,
  kTouchDragExit,
  kTouchUpInside,
  kTouchUpOutside,
  kTouchCancel,
  kValueChanged,
  kEditingDidBegin,
  kEditingChanged,
  kEditingDidEnd,
  kEditingDidEndOnExit,  // Return was pressed
};

// A view that is pressed: buttons, switches, sliders, text fields. A finger counts as inside up to 70 points
// around it, as long as it stays down. A drag or another gesture takes the touch away: "cancelled".
class Control : public View {
 public:
  using View::View;
  using Action = std::function<void(Control&)>;

  // Bits; subclasses choose their look by them. No bit: normal.
  enum State : unsigned { kNormal = 0, kHighlighted = 1, kDisabled = 2, kSelected = 4 };
  unsigned state() const;

  bool isEnabled() const { return isEnabled_; }
  virtual void setEnabled(bool enabled);
  bool isSelected() const { return isSelected_; }
  virtual void setSelected(bool selected);
  bool isHighlighted() const { return isHighlighted_; }  // while pressed
  virtual void setHighlighted(bool highlighted);

  // Each event calls its actions in the order in which they were added.
  void addAction(ControlEvent event, Action action);
  void removeActions(ControlEvent event);
  void sendActions(ControlEvent event);

  bool isTouchInside() const { return isTouchInside_; }
  bool isTracking() const { return isTracking_; }

  void touchesBegan(Touch& touch) override;
  void touchesMoved(Touch& touch) override;
  void touchesEnded(Touch& touch) override;
  void touchesCancelled(Touch& touch) override;
  View* hitTest(const QPointF& point) override;
  bool holdsTaps() const override { return isEnabled_; }
  std::vector<QRectF> pressPlaces() const override;

 protected:
  // For controls that follow the finger. False from the first two gives up the touch.
  virtual bool beginTracking(Touch&) { return true; }
  virtual bool continueTracking(Touch&) { return true; }
  virtual void endTracking(Touch&) {}
  virtual void cancelTracking() {}
  // After any change of state(). The inherited one asks for layout and display.
  virtual void stateDidChange();

 private:
  struct Entry {
    ControlEvent event;
    std::shared_ptr<Action> action;
  };
  std::vector<Entry> actions_;
  bool isEnabled_ = true;
  bool isSelected_ = false;
  bool isHighlighted_ = false;
  bool isTracking_ = false;
  bool isTouchInside_ = false;
};
