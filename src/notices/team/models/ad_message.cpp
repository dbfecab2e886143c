#include "notices/team/models/ad_message.h"

#include "platform/base/clock.h"
#include "platform/base/localized.h"
#include "utilities/dates.h"

void AdMessage::calculateTimeLabelWithMessage(const AdMessage* above) {
  if (timeType != kUndecided) return;
  const auto minute = [](const AdMessage& message) { return qint64(message.time.value_or(0) / 60); };
  timeType = above && minute(*above) == minute(*this) ? kHidesTime : kShowsTime;
}

QString AdMessage::timeString() const {
  const double now = Clock::shared().since1970(), then = time.value_or(now);
  const QString whole = dates::stringWithFormat(then, dates::kFullFormat);
  if (dates::getYear(then) == dates::getYear(now) && dates::getMonth(then) == dates::getMonth(now)) {
    const int daysAgo = dates::getDay(now) - dates::getDay(then);
    if (daysAgo == 0 || daysAgo == 1)
      return localized(daysAgo == 0 ? "今天" : "昨天") + ' ' + whole.mid(11, 5);
  }
  return whole.left(16);
}
