#include "store/account/quiet_hours.h"

#include "api/accountx.h"
#include "platform/base/clock.h"
#include "store/account/system_setting.h"

bool quiet_hours::areOn() {
  const auto* setting = Accountx::currentAccount()->setting();
  if (!setting || !setting->kNodisturbNight()) return false;
  const int hour = Clock::shared().now().time().hour();
  const int start = setting->nodisturbNightStart(), end = setting->nodisturbNightEnd();
  // They may reach over midnight.
  return start <= end ? start <= hour && hour < end : start <= hour || hour < end;
}
