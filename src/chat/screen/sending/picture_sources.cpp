#include "chat/screen/sending/picture_sources.h"

#include "chat/media/browser/picture_choice.h"
#include "chat/media/pickers/multi/kpipc_photo_browser.h"
#include "chat/screen/sending/latest_photo_tip_view.h"
#include "platform/base/clock.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/device/photos/photo_library.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {
constexpr int kMostPictures = 9;
constexpr double kFreshSeconds = 10, kTipSeconds = 10;
}  // namespace

PictureSources::PictureSources(ViewController& screen, outgoing_pictures::Sender sender)
    : screen_(screen), sender_(std::move(sender)) {
  picked_.didFinishPickingAssets = [this](ZT_AssetPickerController& picker,
                                          const std::vector<ZT_AssetModel>& models) {
    std::vector<PhotoAsset> assets;
    for (const ZT_AssetModel& model : models) assets.push_back(model.asset);
    outgoing_pictures::sendAssets(sender_, assets, picker.isNormalImage());
  };
  doodled_.sendImage = [this](TuyaViewController&, const QImage& image) {
    outgoing_pictures::sendDoodle(sender_, image, TuyaViewController::didSend);
  };
}

void PictureSources::pickAnImageFromLibrary() {
  ZT_AssetPickerManager::handleAuthorizationWithCompletion(
      [self = weak_from_this()](PhotoAuthorization status) {
        const auto kept = self.lock();
        if (!kept || !kept->screen_.isVisible() || kept->screen_.presentedViewController()) return;
        if (status == PhotoAuthorization::kAuthorized) return kept->showAssetPickerController();
        TQAlertView::withTitle(localized("未开启相册权限，是否去设置中开启？"), {}, {}, localized("取消"),
                               {localized("去设置")})
            ->show();
      });
}

void PictureSources::showAssetPickerController() {
  const auto picker = ZT_AssetPickerController::withOptions({.maxAssetsCount = kMostPictures},
                                                            delegateOf(this, &PictureSources::picked_));
  screen_.presentViewController(NavigationController::withRoot(picker), true);
}

void PictureSources::takeAnImage() {
  picture_choice::present(screen_, true, [sender = sender_](const QImage& image, const QString&) {
    outgoing_pictures::compressAndSend(sender, image);
  });
}

void PictureSources::openDoodleBoard(const QImage& picture) {
  NavigationController* stack = screen_.navigationController();
  if (!stack) return;
  const auto board = TuyaViewController::sharedController();
  board->delegate = delegateOf(this, &PictureSources::doodled_);
  if (!picture.isNull()) board->setupWithImage(picture);
  // It may lie below, where another chat has opened it.
  auto screens = stack->viewControllers();
  if (std::erase(screens, board) > 0) stack->setViewControllers(screens, false);
  stack->pushViewController(board, true);
}

void PictureSources::doodleOn(const QString& path) {
  constexpr int kLargestSide = 2048;  // more than any screen shows of it
  const auto picture = std::make_shared<QImage>();
  ThreadManager::executeInBackgroundWithBlock(
      [picture, path] { *picture = images::read(path, kLargestSide); },
      [self = weak_from_this(), picture] {
        const auto kept = self.lock();
        if (!kept || picture->isNull()) return;
        const NavigationController* stack = kept->screen_.navigationController();
        if (stack && stack->topViewController().get() == &kept->screen_) kept->openDoodleBoard(*picture);
      });
}

// The photo that was just taken.

void PictureSources::checkLatestAssetAndShow(const std::shared_ptr<View>& bar) {
  const auto show = [self = weak_from_this(), bar, top = frame::minY(*bar)](const PhotoAsset& photo,
                                                                            const QImage& thumbnail) {
    const auto kept = self.lock();
    const bool isPanelGone = frame::minY(*bar) != top;
    if (!kept || isPanelGone || thumbnail.isNull() || photo == kept->latestAsset_) return;
    kept->latestAsset_ = photo;
    kept->showTipView(thumbnail, top);
  };
  const auto found = [show, now = Clock::shared().since1970()](const std::vector<PhotoAlbum>& albums) {
    if (albums.empty() || albums.front().assets.empty()) return;
    const PhotoAsset newest = albums.front().assets.front();
    if (std::abs(now - newest.creationDate) > kFreshSeconds) return;
    const auto thumbnail = std::make_shared<QImage>();
    ThreadManager::executeInBackgroundWithBlock(
        [=] {
          *thumbnail = newest.picture({120, 120}, Qt::KeepAspectRatioByExpanding);
        },
        [=] { show(newest, *thumbnail); });
  };
  PhotoLibrary::shared().findAlbums({MediaType::kPicture}, found);
}

void PictureSources::showTipView(const QImage& thumbnail, double bottom) {
  if (!tipView_) {
    tipView_ = std::make_shared<LatestPhotoTipView>(screen_.view()->bounds());
    const auto tap = std::make_shared<TapGestureRecognizer>();
    tap->addAction([this](GestureRecognizer& recognizer) {
      if (tipView_->tipDetailView()->frame().contains(recognizer.location(tipView_.get())))
        previewLatestAsset();
      removeTipView();
    });
    tipView_->addGestureRecognizer(tap);
  }
  tipView_->setupWithImage(thumbnail);
  frame::setHeight(*tipView_, bottom);
  frame::setMaxY(*tipView_->tipDetailView(), bottom - 4);
  screen_.view()->addSubview(tipView_);
  tipTime_ = Timer::once(kTipSeconds, [this] { removeTipView(); });
}

void PictureSources::removeTipView() {
  if (tipView_) tipView_->removeFromSuperview();
}

void PictureSources::previewLatestAsset() {
  const auto item = std::make_shared<KPIPCGridItem>(latestAsset_);
  const auto preview = KPIPCPhotoBrowser::withPhotos({std::make_shared<KPIPCPhoto>(item)});
  preview->broswerType = KPIPCPhotoBrowser::kQuickSend;
  preview->canSendNormalImageBlock = [item](bool wanted) { return !wanted || !item->isOverLimitAndNotice(); };
  preview->canSendHandleBlock = [item, sender = sender_](KPIPCPhotoBrowser& browser) {
    if (browser.isBeingDismissed()) return false;
    browser.dismissViewControllerAnimated(true);
    outgoing_pictures::sendAssets(sender, {item->asset}, browser.isSendNormalImage);
    return true;
  };
  screen_.presentViewController(preview, true);
}
