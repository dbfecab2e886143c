#pragma once

#include "platform/views/tree/image.h"
#include "platform/views/tree/view.h"

// A picture on its way between a thumbnail and a page. It always fills its rectangle and keeps its
// proportions, so a thumbnail that shows only the middle opens out to the whole. The view covers the one it
// is put into and takes no touches.
class FlyingPicture : public View {
 public:
  struct Place {
    QRectF rect;       // before it is turned around its middle
    double angle = 0;  // radians, clockwise
  };
  // Where a view is, in the coordinates of another, through all that scrolls, zooms and turns between them.
  static Place placeOf(const View& view, const View& in);

  FlyingPicture(const QRectF& frame, const Image& image, const Place& place);

  void setImage(const Image& image);
  // Inside animate() it flies there, from wherever it is seen.
  void setPlace(Place place);
  void draw(QPainter& painter) override;

 private:
  Image image_;
  Place shown_;
};
