#pragma once

#include "platform/views/tree/view.h"

class Image;
class ImageView;

// A bubble that offers the photo just taken, on a clear view that takes the next tap on the messages. The
// buttons below it work as ever.
class LatestPhotoTipView : public View {
 public:
  explicit LatestPhotoTipView(const QRectF& frame);

  const std::shared_ptr<ImageView>& tipDetailView() const { return tipDetailView_; }
  void setupWithImage(const Image& image);

 private:
  std::shared_ptr<ImageView> tipDetailView_;
  std::shared_ptr<ImageView> thumbnailView_;
};
