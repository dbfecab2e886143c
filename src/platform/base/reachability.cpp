#include "platform/base/reachability.h"

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"

#include <algorithm>
#include <atomic>
#include <QNetworkInformation>
#include <QNetworkInterface>

namespace {

std::atomic<NetworkKind> current{NetworkKind::kWifi};
std::atomic<bool> isFixed{false};

constexpr double kNextLook = 3;  // seconds

Timer& nextLook() {
  static auto* const timer = new Timer;
  return *timer;
}

void change(NetworkKind kind) {
  if (current.exchange(kind) != kind) postNotification(kReachabilityChangedNotification);
}

// A network manager that leaves the interfaces to others calls every machine disconnected. An address that an
// interface has given itself leads nowhere yet.
bool hasLink() {
  for (const QNetworkInterface& interface : QNetworkInterface::allInterfaces()) {
    const auto flags = interface.flags();
    if (flags.testFlag(QNetworkInterface::IsLoopBack) || !flags.testFlag(QNetworkInterface::IsRunning))
      continue;
    const auto addresses = interface.addressEntries();
    if (!std::ranges::all_of(addresses, [](const auto& entry) { return entry.ip().isLinkLocal(); }))
      return true;
  }
  return false;
}

NetworkKind kindOfSystem() {
  const QNetworkInformation* system = QNetworkInformation::instance();
  if (system->reachability() == QNetworkInformation::Reachability::Disconnected && !hasLink())
    return NetworkKind::kNone;
  const bool isMobile = system->transportMedium() == QNetworkInformation::TransportMedium::Cellular;
  return isMobile ? NetworkKind::kMobile : NetworkKind::kWifi;
}

}  // namespace

void Reachability::start() {
  if (isFixed || !QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability)) {
    return;
  }
  QNetworkInformation* system = QNetworkInformation::instance();
  const auto look = [] {
    if (!isFixed) follow(kindOfSystem);
  };
  QObject::connect(system, &QNetworkInformation::reachabilityChanged, system, look);
  QObject::connect(system, &QNetworkInformation::transportMediumChanged, system, look);
  look();
}

void Reachability::follow(NetworkKind (*read)()) {
  const NetworkKind kind = read();
  // Without a network manager nobody tells when there is one.
  nextLook() = kind == NetworkKind::kNone ? Timer::once(kNextLook, [read] { follow(read); }) : Timer();
  change(kind);
}

NetworkKind Reachability::kind() { return current; }

void Reachability::fix(NetworkKind kind) {
  isFixed = true;
  nextLook().stop();
  change(kind);
}
