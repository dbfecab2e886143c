#pragma once

#include "platform/base/site_settings.h"

#include <functional>
#include <optional>

inline constexpr SiteSetting kPosition{"position"};
inline constexpr SiteSetting kPositionAddress{"positionAddress"};

struct Placemark {
  QString isoCountryCode, country, administrativeArea, locality, subLocality;  // each may be empty
};

struct Position {
  double longitude = 0;
  double latitude = 0;
  std::optional<Placemark> placemark;
};

// Where this machine stands. It doesn't move, so the site settings tell it.
namespace position {

bool isEnabled();
// Answers once, later, on the main queue; with none when locating is off or the setting is no position.
void locate(std::function<void(const std::optional<Position>&)> completion);

}  // namespace position
