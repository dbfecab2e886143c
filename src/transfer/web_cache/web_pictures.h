#pragma once

#include "transfer/web_cache/lm_web_file_manager.h"

#include <QImage>

class Image;
class ImageView;

// Pictures from the web, in a cache of their own. Main thread.
namespace web_pictures {

// The placeholder stays when the picture doesn't come. One that isn't at hand may fade in.
void show(const std::shared_ptr<ImageView>& view, const QString& address, const Image& placeholder,
          bool fades = false);

// How large show() will show it. Empty unless it has been fetched before.
QSize keptSize(const QString& address);

LMWebFileManager& manager();
// Null after a failure.
QImage pictureOf(const LMWebFileManager::Result& result);

}  // namespace web_pictures
