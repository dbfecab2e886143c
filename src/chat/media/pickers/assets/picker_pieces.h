#pragma once

#include "platform/device/photos/photo_asset.h"
#include "platform/views/tree/image.h"

// What the views of the asset picker share.
namespace asset_picker {

Image imageNamed(const QString& name);  // one of the picker's own
// "01:15", cut to whole seconds; there are no hours.
QString getNewTimeFromSecond(double seconds);
// Finds how long a film is, and calls `done`, both on a worker.
void measure(const PhotoAsset& film, std::function<void(double seconds)> done);

}  // namespace asset_picker
