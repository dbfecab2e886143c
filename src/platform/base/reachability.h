#pragma once

#include <QString>

// The numbers are those that sessions and counters keep.
enum class NetworkKind { kNone = 0, kWifi = 1, kMobile = 2 };

// Posted on the main thread when the kind of network has changed.
inline const QString kReachabilityChangedNotification = "kReachabilityChangedNotification";

// Whether and how the network can be reached. A cable counts as Wi-Fi, and so does a system that can't tell:
// a wrong "no network" would keep people from logging in.
class Reachability {
 public:
  // Watches the system from now on. Main thread, once, with the application object there.
  static void start();
  // Takes over what is read, and reads again for as long as that is no network. Main thread.
  static void follow(NetworkKind (*read)());
  // Any thread.
  static NetworkKind kind();
  // For tests, and for servers on this very machine: from now on the system is not asked.
  static void fix(NetworkKind kind);
};
