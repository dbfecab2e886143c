#pragma once

#include "chat/media/paging/photo_pager.h"
#include "platform/device/photos/photo_asset.h"
#include "platform/views/touches/gesture_recognizer.h"

class FlyingPicture;
class ZT_MediaCell;

// Posted when a media browser begins to close.
inline const QString kShowStatusBarNotification = "ShowStatusBarNotification";

// The pictures and films of an album on the whole screen. It grows out of a thumbnail of the grid, and a tap
// sends the page back to its own. It lives in its container until it has closed. Main thread.
class ZT_MediaBrowseView : public View {
 public:
  // The grid's thumbnail of an asset, scrolled into view; null when the grid has it no more.
  using Thumbnail = std::function<std::shared_ptr<ImageView>(const PhotoAsset&)>;

  // Null without items.
  static std::shared_ptr<ZT_MediaBrowseView> withItems(std::vector<PhotoAsset> items);

  void presentCellImageAtIndex(int index, Thumbnail thumbnail, View& container, bool animated,
                               std::function<void()> completion = {});
  void dismissAnimated(bool animated, std::function<void()> completion = {});
  int currentPage() const { return pager_->currentIndex(); }
  ZT_MediaCell* currentCell() const;

  // Arrows turn, the space bar plays and stops, Esc closes.
  void handleKey(const QKeyEvent& event);

 private:
  void setupSubViews();
  void singleTap(const QPointF& point);
  void doubleTap(const QPointF& point);

  std::vector<PhotoAsset> items_;
  Thumbnail thumbnail_;
  PhotoPagerDelegate pages_;
  GestureDelegate taps_;
  std::shared_ptr<PhotoPager> pager_;
  std::shared_ptr<FlyingPicture> flying_;
  bool isPresented_ = false;
  bool isClosing_ = false;
};
