#include "feed/compose/draft_position.h"

#include "platform/base/localized.h"
#include "platform/device/position/position.h"

void DraftPosition::startMap() {
  if (isLocating_ || !address_.isEmpty()) return;
  isLocating_ = position::isEnabled();
  show();
  if (!isLocating_) return;
  position::locate([draft = weak_from_this()](const std::optional<Position>& found) {
    if (const auto kept = draft.lock()) kept->didLocate(found);
  });
}

void DraftPosition::didLocate(const std::optional<Position>& found) {
  isLocating_ = false;
  if (found && found->placemark) {
    const Placemark& place = *found->placemark;
    QStringList parts{place.isoCountryCode == "CN" ? QString() : place.country, place.administrativeArea,
                      place.locality, place.subLocality};
    parts.removeAll(QString());
    address_ = parts.join("，");
    coordinates_ = QString::asprintf("%f|%f", found->longitude, found->latitude);
  }
  show();
}

void DraftPosition::touchPositionData() {
  isPosition_ = !isPosition_;
  if (isPosition_) startMap();
  show();
}

void DraftPosition::show() const {
  if (!isPosition_) return didChange(localized("位置信息已关闭"));
  didChange(!address_.isEmpty() ? address_
                                : localized(isLocating_ ? "正在获取位置信息..." : "未获取位置信息"));
}

QString DraftPosition::position() const {
  return isPosition_ && !address_.isEmpty() && !address_.contains('|')
             ? QString(coordinates_ + '|' + address_)
             : QString();
}
