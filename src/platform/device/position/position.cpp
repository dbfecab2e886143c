#include "platform/device/position/position.h"

#include "platform/base/main_queue.h"

namespace {

std::optional<double> degrees(const QString& text, double most) {
  bool isNumber = false;
  const double value = text.toDouble(&isNumber);
  return isNumber && std::abs(value) <= most ? std::optional(value) : std::nullopt;
}

std::optional<Position> configured() {
  const QStringList numbers = kPosition.list();
  const auto longitude = degrees(numbers.value(0), 180);
  const auto latitude = degrees(numbers.value(1), 90);
  if (numbers.size() != 2 || !longitude || !latitude) return std::nullopt;
  Position found{*longitude, *latitude};
  if (const QStringList parts = kPositionAddress.list(); !parts.isEmpty()) {
    found.placemark = {parts.value(0), parts.value(1), parts.value(2), parts.value(3), parts.value(4)};
  }
  return found;
}

}  // namespace

bool position::isEnabled() { return !kPosition.text().isEmpty(); }

void position::locate(std::function<void(const std::optional<Position>&)> completion) {
  runOnMain([found = configured(), completion = std::move(completion)] { completion(found); });
}
