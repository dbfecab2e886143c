#include "platform/base/reachability.h"

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"

#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <algorithm>
#include <atomic>
#include <QNetworkInformation>
#include <QNetworkInterface>
#include <QSocketNotifier>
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

// The network manager doesn't speak of tunnels, but the kernel does.
void watchAddresses() {
  const int file = ::socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE);
  if (file < 0) return;
  sockaddr_nl events{};
  events.nl_family = AF_NETLINK;
  events.nl_groups = RTMGRP_IPV4_IFADDR | RTMGRP_IPV6_IFADDR;
  ::bind(file, reinterpret_cast<const sockaddr*>(&events), sizeof(events));
  auto* notifier = new QSocketNotifier(file, QSocketNotifier::Read, QNetworkInformation::instance());
  QObject::connect(notifier, &QSocketNotifier::activated, notifier, [file] {
    alignas(nlmsghdr) char buffer[8192];
    bool isChanged = false;
    for (ssize_t size; (size = ::recv(file, buffer, sizeof(buffer), 0)) > 0;) {
      auto rest = unsigned(size);
      for (auto* event = reinterpret_cast<nlmsghdr*>(buffer); NLMSG_OK(event, rest);
           event = NLMSG_NEXT(event, rest)) {
        isChanged |= event->nlmsg_type == RTM_NEWADDR || event->nlmsg_type == RTM_DELADDR;
      }
    }
    if (isChanged) postNotification(kAddressesChangedNotification);
  });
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
  watchAddresses();
}

NetworkKind Reachability::kind() { return current; }

void Reachability::fix(NetworkKind kind) {
  isFixed = true;
  if (current.exchange(kind) != kind) postNotification(kReachabilityChangedNotification);
}
