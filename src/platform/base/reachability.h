#pragma once

#include <functional>
#include <QString>

// The numbers are those that sessions and counters keep.
enum class NetworkKind { kNone = 0, kWifi = 1, kMobile = 2 };

// Posted on the main thread when the kind of network has changed, and when the network is back.
inline const QString kReachabilityChangedNotification = "kReachabilityChangedNotification";

// Posted on the main thread when this machine has got or lost an address, though the network has been there
// all the while. Behind a tunnel there may be servers that it couldn't reach before, and without its cable it
// speaks to them from another address.
inline const QString kAddressesChangedNotification = "kAddressesChangedNotification";

// Whether and how the network can be reached. A cable counts as Wi-Fi, and so does a system that can't tell:
// a wrong "no network" would keep people from logging in.
class Reachability {
 public:
  // Whether any interface of this machine is in use.
  using LinkTest = std::function<bool()>;
  // Watches the system from now on. Main thread, once, with the application object there.
  static void start(LinkTest hasLink = {});
  // Any thread.
  static NetworkKind kind();
  // For tests, and for servers on this very machine: from now on the system is not asked.
  static void fix(NetworkKind kind);
};
