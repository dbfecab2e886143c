#pragma once

#include "chat/media/browser/vb_photo.h"
#include "chat/media/paging/zooming_page.h"

class VBPhotoBrowser;

// A page of the VBPhotoBrowser. It zooms from the fitted picture to twice its own size, and shows a
// substitute with a ring of progress while the picture is on its way.
class VBZoomingScrollView : public ZoomingPage {
 public:
  explicit VBZoomingScrollView(std::weak_ptr<VBPhotoBrowser> photoBrowser);

  std::shared_ptr<View> captionView;  // lies in the pager, and goes when the page is used again

  const VBPhoto::Ptr& photo() const { return photo_; }
  void setPhoto(const VBPhoto::Ptr& photo);
  const std::shared_ptr<ProgressRing>& spinner() const { return spinner_; }
  void prepareForReuse() override;

  void displayImage();
  void displayImageFailure();  // what is shown stays
  void displayProgress();      // as far as the photo's file has come

 protected:
  Fit fitFor(const QSizeF& pictureSize) const override;
  void placeOverlays() override;

 private:
  const std::weak_ptr<VBPhotoBrowser> photoBrowser_;
  const std::shared_ptr<ProgressRing> spinner_;
  VBPhoto::Ptr photo_;
};
