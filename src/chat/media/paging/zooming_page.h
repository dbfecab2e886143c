#pragma once

#include "chat/media/paging/picture_load.h"
#include "platform/views/scrolling/scroll_view.h"

// A page of a PhotoPager: one picture, centred, that can be zoomed and pushed about. Each browser tells by
// fitFor() how large it begins and how far it zooms. Main thread.
class ZoomingPage : public ScrollView {
 public:
  ZoomingPage();

  int index = -1;  // in the pager; -1 while it waits to be used again
  virtual void prepareForReuse();

  const ShownPicture& picture() const { return picture_; }
  void setPicture(const ShownPicture& picture);
  const std::shared_ptr<ImageView>& photoImageView() const { return imageView_; }

  // Back to the zoom at which the picture begins.
  void setMaxMinZoomScalesForCurrentBounds();
  // What a double tap does: out when zoomed in, else all the way in at that point of the screen.
  void toggleZoom(const QPointF& screenPoint);
  // Plus and minus zoom, 0 shows all of the picture, up and down move it.
  bool handleKey(const QKeyEvent& event);

 protected:
  struct Fit {
    QSizeF size;  // at zoom 1
    double minimum = 1, maximum = 1, start = 1;
    bool beginsAtTop = false;  // else at its middle
  };
  virtual Fit fitFor(const QSizeF& pictureSize) const = 0;
  // At which all of it shows; a small picture is not enlarged.
  double fittingScale(const QSizeF& pictureSize) const;
  // Picture or offset have moved.
  virtual void placeOverlays() {}

  void sizeDidChange(const QSizeF& old) override;
  void offsetDidChange() override { placeOverlays(); }
  void draw(QPainter& painter) override;

  const std::shared_ptr<ScrollDelegate> events_ = std::make_shared<ScrollDelegate>();

 private:
  void didZoom();
  void sharpenIfBlurred();

  const std::shared_ptr<ImageView> imageView_ = std::make_shared<ImageView>();
  ShownPicture picture_;
  PictureLoad sharpening_;
  bool isSharpened_ = false;
};
