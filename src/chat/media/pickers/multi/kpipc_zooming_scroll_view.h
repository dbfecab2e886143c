#pragma once

#include "chat/media/paging/zooming_page.h"

// A page of the picker's preview. A picture of about the screen's shape begins filling it, and then stands
// still until the user zooms, so that a drag turns the page.
class KPIPCZoomingScrollView : public ZoomingPage {
 public:
  explicit KPIPCZoomingScrollView(bool zoomsToFill);
  void displayImage(const ShownPicture& picture);  // unless it has one

 protected:
  Fit fitFor(const QSizeF& pictureSize) const override;

 private:
  const bool zoomsToFill_;
};
