#include "chat/media/browser/vb_zooming_scroll_view.h"

#include "api/accountx.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "directory/person.h"
#include "platform/views/controls/progress_ring.h"
#include "transfer/file_translation.h"
#include "utilities/files.h"

#include <cmath>

VBZoomingScrollView::VBZoomingScrollView(std::weak_ptr<VBPhotoBrowser> photoBrowser)
    : photoBrowser_(std::move(photoBrowser)), spinner_(std::make_shared<ProgressRing>(QRectF(0, 0, 40, 40))) {
  spinner_->setHidden(true);
  addSubview(spinner_);
  const auto tell = [this](void (VBPhotoBrowser::*what)()) {
    return [this, what](auto&&...) {
      if (const auto browser = photoBrowser_.lock()) ((*browser).*what)();
    };
  };
  events_->willBeginDragging = tell(&VBPhotoBrowser::cancelControlHiding);
  events_->willBeginZooming = tell(&VBPhotoBrowser::cancelControlHiding);
  events_->didEndDragging = tell(&VBPhotoBrowser::hideControlsAfterDelay);
}

void VBZoomingScrollView::setPhoto(const VBPhoto::Ptr& photo) {
  if (photo_ && photo_->spinner.lock() == spinner_) photo_->spinner.reset();
  photo_ = photo;
  displayImageFailure();
  if (!photo_) return setPicture({});
  photo_->spinner = spinner_;
  displayImage();
}

void VBZoomingScrollView::prepareForReuse() {
  setPhoto(nullptr);
  if (const auto caption = std::exchange(captionView, nullptr)) caption->removeFromSuperview();
  ZoomingPage::prepareForReuse();
}

void VBZoomingScrollView::displayImage() {
  const auto browser = photoBrowser_.lock();
  if (!photo_ || !browser) return;
  const ShownPicture image = browser->imageForPhoto(*photo_);
  const Person* user = Accountx::currentAccount()->person();
  const bool mayCome = !photo_->photoPath().isEmpty() || photo_->mayDownload();
  if (image.isNull() && mayCome && user && user->isOnline()) {
    displayProgress();
  } else {
    displayImageFailure();
  }
  setPicture(image.isNull() ? photo_->substituteImage() : image);
}

void VBZoomingScrollView::displayImageFailure() {
  spinner_->setHidden(true);
  spinner_->setProgress(0);
}

void VBZoomingScrollView::displayProgress() {
  const FileTranslation* file = photo_ ? photo_->filetranslation() : nullptr;
  // The row hears of a running download only now and then; the disk knows better.
  const qint64 come = file ? std::max(file->offset(), qint64(files::fileSize(file->tmpFilePath()))) : 0;
  spinner_->setProgress(file && file->size() > 0 ? double(come) / double(file->size()) : 0);
  spinner_->setHidden(false);
}

ZoomingPage::Fit VBZoomingScrollView::fitFor(const QSizeF& pictureSize) const {
  const double fitting = fittingScale(pictureSize);
  return {pictureSize, fitting, 2, fitting};
}

void VBZoomingScrollView::placeOverlays() {
  spinner_->setCenter(contentOffset() + QPointF(std::floor(width() / 2), std::floor(height() / 2)));
}
