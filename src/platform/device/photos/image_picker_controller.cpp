#include "platform/device/photos/image_picker_controller.h"

#include "platform/base/delegate.h"
#include "platform/base/queue.h"
#include "platform/base/timer.h"
#include "platform/device/camera/camera.h"
#include "platform/device/photos/photo_library.h"
#include "platform/device/photos/picker/picker_crop_screen.h"
#include "platform/device/photos/picker/picker_grid_screen.h"
#include "platform/device/photos/picker/picker_list_screen.h"
#include "platform/device/photos/picker/picker_parts.h"
#include "platform/device/photos/picker/picker_shutter_screen.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

#include <QKeyEvent>

namespace {

constexpr QSizeF kLargestOriginal(4096, 4096);

}  // namespace

bool ImagePickerController::isSourceTypeAvailable(SourceType type) {
  return type == SourceType::kPhotoLibrary || Camera::isAvailable();
}

void ImagePickerController::viewWillAppear(bool animated) {
  if (!std::exchange(hasBegun_, true)) begin();
  NavigationController::viewWillAppear(animated);
}

void ImagePickerController::viewDidDisappear(bool animated) {
  NavigationController::viewDidDisappear(animated);
  reading_.renew();
  if (!presentedViewController()) hasBegun_ = false;
}

void ImagePickerController::begin() {
  setNavigationBarHidden(sourceType == SourceType::kCamera, false);
  if (sourceType == SourceType::kCamera)
    return setViewControllers({std::make_shared<PickerShutterScreen>(*this)}, false);
  Controllers screens{std::make_shared<PickerListScreen>(*this)};
  if (mediaType != MediaType::kAudio) screens.push_back(std::make_shared<PickerGridScreen>(*this, QString()));
  setViewControllers(screens, false);
}

bool ImagePickerController::keyPressed(const QKeyEvent& event) {
  const bool isAtStart =
      viewControllers().size() == 1 || dynamic_cast<PickerGridScreen*>(topViewController().get());
  if (event.key() != Qt::Key_Escape || !isAtStart) return NavigationController::keyPressed(event);
  cancel();
  return true;
}

void ImagePickerController::choose(const PhotoAsset& asset) {
  const PickedMedia media{.mediaType = asset.mediaType, .path = asset.path, .title = asset.title()};
  if (asset.mediaType != MediaType::kPicture) return finish(media);
  reading_.renew();  // of two quick taps the second counts
  const auto done = reading_.onMain([this, media = media](const QImage& picture) mutable {
    if (picture.isNull()) return showNotice("无法打开这张图片");
    media.originalImage = picture;
    choose(media);
  });
  picker_parts::worker().async([asset, done] { done(asset.picture(kLargestOriginal)); });
}

void ImagePickerController::choose(const PickedMedia& media) {
  if (!allowsEditing || !media.editedImage.isNull()) return finish(media);
  pushViewController(std::make_shared<PickerCropScreen>(*this, media), true);
}

void ImagePickerController::finish(const PickedMedia& media) {
  if (isBeingDismissed()) return;
  const auto held = ref(this);
  ask(pickerDelegate, &ImagePickerDelegate::didFinishPickingMedia, *this, media);
}

void ImagePickerController::cancel() {
  if (isBeingDismissed()) return;
  reading_.renew();
  const auto held = ref(this);
  const auto delegate = pickerDelegate.lock();
  if (delegate && delegate->didCancel) return delegate->didCancel(*this);
  dismissViewControllerAnimated(true);
}

void ImagePickerController::showNotice(const QString& text) {
  const auto notice = std::make_shared<Label>(QRectF(0, 0, 170, 44));
  notice->setText(text);
  notice->setFont(Font::system(15));
  notice->setTextColor(Qt::white);
  notice->setAlignment(TextAlignment::kCenter);
  notice->setBackgroundColor(white(0, 0.75));
  notice->setCornerRadius(8);
  notice->setCenter(view()->bounds().center());
  view()->addSubview(notice);
  runAfter(1.5, [notice] { notice->removeFromSuperview(); });
}
