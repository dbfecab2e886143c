#pragma once

#include "chat/media/paging/zooming_page.h"
#include "platform/device/film/film_player.h"
#include "platform/device/photos/photo_asset.h"

class BottomBar;
class Button;

// A page of the media browser: a picture as wide as the screen that zooms to three times that, or a film that
// plays in place.
class ZT_MediaCell : public ZoomingPage {
 public:
  // The bar of a film that plays lies in `barHolder`, outside the pager, so that a drag on it turns no page.
  explicit ZT_MediaCell(std::weak_ptr<View> barHolder);
  ~ZT_MediaCell() override;

  std::function<void()> didLoad;

  void setItem(const PhotoAsset& asset);
  void prepareForReuse() override;
  bool isVideo() const { return asset_.mediaType == MediaType::kVideo; }
  bool isPlaying() const;

  void playAction();  // always from the start
  void pausePlayer();
  void pauseAndResetPlayer();
  const std::shared_ptr<BottomBar>& bottomBar() const { return bottomBar_; }

 protected:
  Fit fitFor(const QSizeF& pictureSize) const override;
  void placeOverlays() override;

 private:
  void showControls(bool isPlaying);

  const std::weak_ptr<View> barHolder_;
  const std::shared_ptr<Button> playBtn_;
  const std::shared_ptr<BottomBar> bottomBar_;
  const std::shared_ptr<FilmPlayerDelegate> playing_ = std::make_shared<FilmPlayerDelegate>();
  PhotoAsset asset_;
  PictureLoad load_;
};
