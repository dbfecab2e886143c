#include "protocol/session/network/traffic.h"

#include "platform/base/folders.h"
#include "platform/base/property_list.h"
#include "protocol/session/session_context.h"

namespace {

constexpr int kMobileNetwork = 2;

QString trafficPath() { return folders::conf() + "/traffic.plist"; }

}  // namespace

Traffic& Traffic::getInstance() {
  static auto* traffic = new Traffic;  // sessions count until the process has gone
  return *traffic;
}

Traffic::Traffic() {
  const QVariantMap file = property_list::readFile(trafficPath()).value_or(QVariant()).toMap();
  thisGSize_ = file["thisGSize"].toULongLong();
  totalGSize_ = file["totalGSize"].toULongLong();
  thisWifiSize_ = file["thisWifiSize"].toULongLong();
  totalWifiSize_ = file["totalWifiSize"].toULongLong();
}

void Traffic::addTraffic(quint64 bytes) {
  const bool isMobile = SessionContext::networkStatus() == kMobileNetwork;
  std::lock_guard lock(mutex_);
  (isMobile ? thisGSize_ : thisWifiSize_) += bytes;
  (isMobile ? totalGSize_ : totalWifiSize_) += bytes;
}

void Traffic::saveTrafficToFile() {
  std::lock_guard lock(mutex_);
  property_list::writeFile(trafficPath(), QVariantMap{{"thisGSize", thisGSize_},
                                                      {"totalGSize", totalGSize_},
                                                      {"thisWifiSize", thisWifiSize_},
                                                      {"totalWifiSize", totalWifiSize_}});
}

void Traffic::cleanTraffic() {
  {
    std::lock_guard lock(mutex_);
    thisGSize_ = totalGSize_ = thisWifiSize_ = totalWifiSize_ = 0;
  }
  saveTrafficToFile();
}

void Traffic::resetThisTraffic() {
  std::lock_guard lock(mutex_);
  thisGSize_ = thisWifiSize_ = 0;
}
