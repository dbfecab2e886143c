#pragma once

#include "protocol/session/network/traffic.h"

// What connections report their bytes to.
class CommDataService {
 public:
  void sendDataSize(quint64 size) { Traffic::getInstance().addTraffic(size); }
  void recvDataSize(quint64 size) { Traffic::getInstance().addTraffic(size); }
};
