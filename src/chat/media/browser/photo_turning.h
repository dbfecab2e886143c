#pragma once

#include "platform/views/touches/gesture_recognizer.h"

#include <QTransform>

class PhotoPager;
class RotationGestureRecognizer;
class View;

// Turns the photo in view, by two fingers or by keys; it comes to rest in quarters. Belongs to a photo
// browser, and ends with it. Main thread.
class PhotoTurning {
 public:
  PhotoTurning(View& view, PhotoPager& pager);

  void setEnabled(bool isEnabled);
  bool isEnabled() const;
  void turnBy(int quarters);
  // How a photo lies that has been turned so often.
  static QTransform turned(int quarters) { return QTransform().rotate(90 * (quarters % 4)); }

 private:
  void follow();
  void rest(int quarters);

  PhotoPager& pager_;
  std::shared_ptr<GestureDelegate> together_ = std::make_shared<GestureDelegate>();
  std::shared_ptr<RotationGestureRecognizer> fingers_;
};
