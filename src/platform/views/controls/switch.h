#pragma once

#include "platform/views/controls/control.h"

// On or off. A tap turns it over, a drag pulls it. The state has changed already when the actions for "value
// changed" and then "touch up inside" run; they may set it back.
class Switch : public Control {
 public:
  static constexpr QSizeF kSize{51, 31};

  Switch();
  explicit Switch(const QPointF& origin);

  bool isOn() const { return isOn_; }
  void setOn(bool on, bool animated = false);
  void setOnColor(const QColor& color);

  QSizeF sizeThatFits(const QSizeF&) const override { return kSize; }
  void draw(QPainter& painter) override;

 protected:
  bool beginTracking(Touch& touch) override;
  bool continueTracking(Touch& touch) override;
  void endTracking(Touch& touch) override;
  void cancelTracking() override;

 private:
  bool isOn_ = false;
  bool wasOn_ = false;     // before the finger came
  bool isInside_ = false;  // it still counts
  bool wasDragged_ = false;
  double shownPart_ = 0;  // 0 off, 1 on
  QColor onColor_;
};
