#include "platform/views/tree/orientation.h"

#include "platform/base/notification_center.h"

namespace {
Orientation device = Orientation::kPortrait;
}

Orientation orientation::ofDevice() { return device; }

void orientation::setOfDevice(Orientation held) {
  if (std::exchange(device, held) != held) postNotification(kDeviceOrientationDidChangeNotification);
}
