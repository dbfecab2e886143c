#include "protocol/session/network/traffic.h"

#include "platform/base/late_file.h"
#include "protocol/session/session_context.h"

namespace {

constexpr int kMobileNetwork = 2;

LateFile& trafficFile() {
  static auto* const file = new LateFile("traffic.plist");
  return *file;
}

}  // namespace

Traffic& Traffic::getInstance() {
  static auto* traffic = new Traffic;  // sessions count until the process has gone
  return *traffic;
}

Traffic::Traffic() {
  const QVariantMap stored = trafficFile().read().toMap();
  thisGSize_ = stored["thisGSize"].toULongLong();
  totalGSize_ = stored["totalGSize"].toULongLong();
  thisWifiSize_ = stored["thisWifiSize"].toULongLong();
  totalWifiSize_ = stored["totalWifiSize"].toULongLong();
}

void Traffic::addTraffic(quint64 bytes) {
  const bool isMobile = SessionContext::networkStatus() == kMobileNetwork;
  std::lock_guard lock(mutex_);
  (isMobile ? thisGSize_ : thisWifiSize_) += bytes;
  (isMobile ? totalGSize_ : totalWifiSize_) += bytes;
}

void Traffic::saveTrafficToFile() {
  std::lock_guard lock(mutex_);
  trafficFile().write(QVariantMap{{"thisGSize", thisGSize_},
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
