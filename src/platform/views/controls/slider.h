#pragma once

#include "platform/views/controls/control.h"
#include "platform/views/tree/image.h"

#include <map>

// A value between two ends, chosen by a handle on a track. "Value changed" is sent while the handle is moved.
class Slider : public Control {
 public:
  Slider();
  explicit Slider(const QRectF& frame);

  double value() const { return value_; }
  void setValue(double value, bool animated = false);
  void setRange(double minimum, double maximum);

  void setThumbImage(const Image& image, unsigned state = kNormal);
  // Both parts of the track; without one, a plain line in the colour.
  void setTrackImages(const Image& below, const Image& above);
  void setTrackColors(const QColor& below, const QColor& above);

  virtual QRectF trackRect(const QRectF& bounds) const;
  virtual QRectF thumbRect(const QRectF& bounds, const QRectF& track, double value) const;

  QSizeF sizeThatFits(const QSizeF& size) const override;
  void draw(QPainter& painter) override;
  bool walk(Qt::Key key) override;

 protected:
  bool beginTracking(Touch& touch) override;
  bool continueTracking(Touch& touch) override;

 private:
  Image thumbImage() const;
  QRectF thumb() const;

  double value_ = 0;
  double shownValue_ = 0;
  double minimum_ = 0;
  double maximum_ = 1;
  double grip_ = 0;  // where the finger holds the handle
  std::map<unsigned, Image> thumbs_;
  Image below_, above_;
  QColor belowColor_, aboveColor_;
};
