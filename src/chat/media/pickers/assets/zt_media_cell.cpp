#include "chat/media/pickers/assets/zt_media_cell.h"

#include "chat/media/pickers/assets/bottom_bar.h"
#include "chat/media/pickers/assets/picker_pieces.h"
#include "chat/media/pickers/assets/zt_player_manager.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"

#include <cmath>

namespace {
ZT_PlayerManager& manager() { return ZT_PlayerManager::shareInstance(); }
}  // namespace

ZT_MediaCell::ZT_MediaCell(std::weak_ptr<View> barHolder)
    : barHolder_(std::move(barHolder)),
      playBtn_(std::make_shared<Button>(QRectF(0, 0, 42, 42))),
      bottomBar_(std::make_shared<BottomBar>()) {
  setShowsVerticalIndicator(true);
  playBtn_->setImage(asset_picker::imageNamed("player_play"));
  playBtn_->setBackgroundColor(white(0, 0.35));
  playBtn_->setCornerRadius(21);
  playBtn_->addAction(ControlEvent::kTouchUpInside, [this](Control& button) {
    if (button.superview()) playAction();
  });
  addSubview(playBtn_);

  bottomBar_->slideDidEnd = [](double part) {
    manager().seekSmoothlyToTime(manager().player().duration() * part);
  };
  playing_->didBecomeReady = [this] { bottomBar_->setDuration(manager().player().duration()); };
  playing_->didProgress = [this](double seconds) {
    bottomBar_->setTime(seconds, manager().player().duration());
  };
  playing_->didFinish = playing_->didFail = [this] { pauseAndResetPlayer(); };
}

ZT_MediaCell::~ZT_MediaCell() { pauseAndResetPlayer(); }

void ZT_MediaCell::setItem(const PhotoAsset& asset) {
  asset_ = asset;
  showControls(false);
  bottomBar_->setDuration(0);
  const auto duration = std::make_shared<double>(0);
  load_.start(
      [asset, duration] {
        constexpr double kSide = ShownPicture::kScreenSide;
        if (asset.mediaType != MediaType::kVideo) return ShownPicture::read(asset.path);
        *duration = asset.duration();
        return ShownPicture::of(asset.picture({kSide, kSide}));
      },
      [this, duration](const ShownPicture& picture) {
        bottomBar_->setDuration(*duration);
        if (!picture.isNull()) setPicture(picture);
        if (didLoad) didLoad();
      });
}

void ZT_MediaCell::prepareForReuse() {
  load_.cancel();
  pauseAndResetPlayer();
  ZoomingPage::prepareForReuse();
}

ZoomingPage::Fit ZT_MediaCell::fitFor(const QSizeF& pictureSize) const {
  double tall = pictureSize.isEmpty() ? 0 : std::floor(pictureSize.height() * width() / pictureSize.width());
  if (pictureSize.isEmpty() || (tall > height() && tall <= height() + 1)) tall = height();
  const bool zooms = !isVideo() && !load_.isRunning() && !pictureSize.isEmpty();
  return {.size = {width(), std::max(1.0, tall)}, .maximum = zooms ? 3.0 : 1.0, .beginsAtTop = true};
}

void ZT_MediaCell::placeOverlays() {
  playBtn_->setCenter(bounds().center());
  for (const auto& film : photoImageView()->subviews()) film->setFrame(photoImageView()->bounds());
}

bool ZT_MediaCell::isPlaying() const { return bottomBar_->superview(); }

void ZT_MediaCell::showControls(bool isPlaying) {
  playBtn_->setHidden(isPlaying || !isVideo());
  const auto holder = barHolder_.lock();
  if (!isPlaying || !holder) return bottomBar_->removeFromSuperview();
  constexpr double kHeight = 30;
  bottomBar_->setFrame({0, holder->height() - kHeight, holder->width(), kHeight});
  bottomBar_->setTime(0, 0);
  holder->addSubview(bottomBar_);
}

void ZT_MediaCell::playAction() {
  showControls(true);
  manager().playWithItem(asset_.path, *photoImageView(), playing_);
}

void ZT_MediaCell::pausePlayer() {
  showControls(false);
  if (manager().isPlayingOn(*photoImageView())) manager().pause();
}

void ZT_MediaCell::pauseAndResetPlayer() {
  showControls(false);
  if (isVideo() && manager().isPlayingOn(*photoImageView())) manager().resetPlayer();
}
