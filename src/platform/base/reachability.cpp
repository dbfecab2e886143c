#include "platform/base/reachability.h"

#include "platform/base/notification_center.h"

#include <atomic>
#include <QNetworkInformation>
#include <QNetworkInterface>

namespace {

std::atomic<NetworkKind> current{NetworkKind::kWifi};
std::atomic<bool> isFixed{false};

void change(NetworkKind kind) {
  if (current.exchange(kind) != kind) postNotification(kReachabilityChangedNotification);
}

// A network manager that leaves the interfaces to others calls every machine disconnected.
bool hasLink() {
  for (const QNetworkInterface& interface : QNetworkInterface::allInterfaces()) {
    const auto flags = interface.flags();
    if (!flags.testFlag(QNetworkInterface::IsLoopBack) && flags.testFlag(QNetworkInterface::IsRunning) &&
        !interface.addressEntries().isEmpty()) {
      return true;
    }
  }
  return false;
}

void readSystem() {
  if (isFixed) return;
  const QNetworkInformation* system = QNetworkInformation::instance();
  if (system->reachability() == QNetworkInformation::Reachability::Disconnected && !hasLink()) {
    change(NetworkKind::kNone);
  } else if (system->transportMedium() == QNetworkInformation::TransportMedium::Cellular) {
    change(NetworkKind::kMobile);
  } else {
    change(NetworkKind::kWifi);
  }
}

}  // namespace

void Reachability::start() {
  if (isFixed || !QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability)) {
    return;
  }
  QNetworkInformation* system = QNetworkInformation::instance();
  QObject::connect(system, &QNetworkInformation::reachabilityChanged, system, readSystem);
  QObject::connect(system, &QNetworkInformation::transportMediumChanged, system, readSystem);
  readSystem();
}

NetworkKind Reachability::kind() { return current; }

void Reachability::fix(NetworkKind kind) {
  isFixed = true;
  change(kind);
}
