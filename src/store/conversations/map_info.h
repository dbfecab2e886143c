#pragma once

#include "platform/objects/stored_object.h"

// A place on the map.
class MapInfo : public StoredObject {
  ENTITY(MapInfo, StoredObject);
  ATTRIBUTE(double, latitude, Latitude);
  ATTRIBUTE(double, longitude, Longitude);
  ATTRIBUTE(double, scale, Scale);
  ATTRIBUTE(QString, location, Location);
};
