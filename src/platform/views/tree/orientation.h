#pragma once

#include <QString>

// How the phone is held. A desktop is never turned, so it stays upright until somebody says otherwise; the
// few screens that follow the hand turn themselves. Main thread.
enum class Orientation {
  kUnknown = 0,
  kPortrait = 1,
  kUpsideDown = 2,
  kLandscapeLeft = 3,
  kLandscapeRight = 4,
  kFaceUp = 5,
  kFaceDown = 6,
};

inline const QString kDeviceOrientationDidChangeNotification = "UIDeviceOrientationDidChangeNotification";

namespace orientation {

Orientation ofDevice();
void setOfDevice(Orientation held);  // posts the notification
// Of what is shown: the side on which the status bar would stand.
inline Orientation ofStatusBar = Orientation::kPortrait;

}  // namespace orientation
