#pragma once

#include "platform/base/site_settings.h"

#include <functional>

class MapInfo;

inline constexpr SiteSetting kMapPictureService{"mapPictureService"};
inline constexpr SiteSetting kMapPictureKey{"mapPictureKey"};

// The maps in the bubbles of places. Each is fetched once, and kept in the account's folder. Main thread.
namespace map_pictures {

// Where it lies, or will; null for numbers that are no place on earth.
QString pathOf(const MapInfo& place);
// One request at a time for a file; whoever has asked last hears when it is there, and nobody of a failure.
void downloadLocationThumbIfNeeded(const MapInfo& place, std::function<void()> didArrive);

}  // namespace map_pictures
