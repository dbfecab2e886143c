#include "ui_kit/xin_block_timer.h"

#include "platform/base/clock.h"
#include "platform/base/log.h"

double XINBlockTimer::timeBlock(const std::function<void()>& block, const QString& name, bool silent,
                                int repeat) {
  const double start = Clock::shared().uptime();
  for (int i = 0; i < repeat; ++i) block();
  const double seconds = Clock::shared().uptime() - start;
  if (!silent) logInfo(QString("%1: %2 s").arg(name).arg(seconds));
  return seconds;
}
