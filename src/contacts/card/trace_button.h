#pragma once

#include "platform/views/controls/button.h"

// A button that tells where a finger has come down and gone up, without the usual leeway around it. A touch
// that a drag takes away counts as ended outside; one that a second finger joins is not told to have ended.
class TraceButton : public Button {
 public:
  explicit TraceButton(const QRectF& frame = {});

  std::function<void(TraceButton&)> down, upIn, upOut;

  bool locateInSelf(const QPointF& point) const;  // the edges are outside
  // The button takes the size of the title, which is cut where it is wider than that.
  void setTitleAndFont(const QString& title, const Font& font, double maxWidth);

  void touchesBegan(Touch& touch) override;

 protected:
  void endTracking(Touch& touch) override;
  void cancelTracking() override { report(upOut); }

 private:
  void report(const std::function<void(TraceButton&)>& phase);

  bool hasSecondFinger_ = false;
};
