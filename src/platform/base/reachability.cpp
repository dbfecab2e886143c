#include "platform/base/reachability.h"

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"

#include <algorithm>
#include <atomic>
#include <QNetworkInformation>
#include <QNetworkInterface>
#include <utility>

namespace {

std::atomic<NetworkKind> current{NetworkKind::kWifi};
std::atomic<bool> isFixed{false};

constexpr double kNextLook = 2;

// Main thread.
struct Watch {
  Reachability::LinkTest hasLink;
  Timer nextLook;
  bool isLost = false;  // as the system says
};
Watch& watch() {
  static auto* const watch = new Watch;
  return *watch;
}

// An address that an interface has given itself leads nowhere yet.
bool hasRunningInterface() {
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

NetworkKind kindOfWay() {
  const bool isMobile =
      QNetworkInformation::instance()->transportMedium() == QNetworkInformation::TransportMedium::Cellular;
  return isMobile ? NetworkKind::kMobile : NetworkKind::kWifi;
}

void readSystem() {
  if (isFixed) return;
  using Reach = QNetworkInformation::Reachability;
  const Reach reach = QNetworkInformation::instance()->reachability();
  const bool hasWayOut = reach == Reach::Site || reach == Reach::Online;
  // While it connects or sleeps, the system calls the network unknown. Bridges for virtual machines and
  // containers make it "local" instead of disconnected.
  const bool isLost = !hasWayOut && (watch().isLost || reach != Reach::Unknown);
  const bool isBack = std::exchange(watch().isLost, isLost) && hasWayOut;
  // It speaks before it takes the interfaces down, and says nothing of those that it leaves to others.
  watch().nextLook = hasWayOut ? Timer() : Timer::once(kNextLook, readSystem);
  const NetworkKind kind = hasWayOut || watch().hasLink() ? kindOfWay() : NetworkKind::kNone;
  // Behind a tunnel that stays up, a network comes back that has never seemed lost.
  if (current.exchange(kind) != kind || isBack) postNotification(kReachabilityChangedNotification);
}

}  // namespace

void Reachability::start(LinkTest hasLink) {
  if (isFixed || !QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability)) {
    return;
  }
  watch().hasLink = hasLink ? std::move(hasLink) : hasRunningInterface;
  QNetworkInformation* system = QNetworkInformation::instance();
  QObject::connect(system, &QNetworkInformation::reachabilityChanged, system, readSystem);
  QObject::connect(system, &QNetworkInformation::transportMediumChanged, system, readSystem);
  readSystem();
}

NetworkKind Reachability::kind() { return current; }

void Reachability::fix(NetworkKind kind) {
  isFixed = true;
  if (current.exchange(kind) != kind) postNotification(kReachabilityChangedNotification);
}
