#pragma once

#include "transfer/web_cache/lm_web_file_manager.h"

class Image;
class ImageView;

// Ties the load of a file to the view that stands for it, so that a cell that is used again never gets the
// file of its earlier row. Main thread.
namespace view_file_loader {

struct Load {
  unsigned options = 0;  // see LMWebFileManager
  std::weak_ptr<LMWebFileManagerDelegate> fileManagerDelegate;
  LMWebFileManager::Progress progress;
  LMWebFileManager::Completed completed;  // only while the view exists
  LMFileCache::ChangeObj changeObj;
  LMFileCache::ChangeData changeData;
  LMWebFileManager* manager = nullptr;  // in place of the shared one, which knows only one kind of object
};

// The view shows the placeholder, whatever comes. Without an address nothing is loaded or called.
void setFileWithURL(const std::shared_ptr<ImageView>& view, const QUrl& url, const Image& placeholderImage,
                    Load load);
void cancelCurrentImageLoad(const std::shared_ptr<ImageView>& view);

}  // namespace view_file_loader
