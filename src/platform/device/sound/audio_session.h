#pragma once

#include <QString>

// Posted when AudioSession::isNearEar has changed while it is monitored.
inline const QString kProximityStateDidChangeNotification = "ProximityStateDidChangeNotification";

// How a phone routes its sound. A desktop's mixer does that by itself, so these are only kept, for those who
// set and restore them. Main thread.
struct AudioSession {
  enum class Category { kAmbient, kPlayback, kPlayAndRecord };

  Category category = Category::kAmbient;
  bool isActive = false;
  bool isRoutedToLoudspeaker = false;
  double outputVolume = 1;
  bool isMusicPlaying = false;  // the system's own player
  bool monitorsProximity = false;
  bool isNearEar = false;

  static AudioSession& shared() {
    static AudioSession session;
    return session;
  }
};
