#include "chat/media/pickers/multi/kpipc_zooming_scroll_view.h"

#include "platform/views/tree/phone.h"

#include <cmath>

KPIPCZoomingScrollView::KPIPCZoomingScrollView(bool zoomsToFill) : zoomsToFill_(zoomsToFill) {
  events_->willBeginZooming = [this](ScrollView&, View*) { setScrollEnabled(true); };
}

void KPIPCZoomingScrollView::displayImage(const ShownPicture& shown) {
  if (!picture().isNull() || shown.isNull()) return;
  setPicture(shown);
  setScrollEnabled(zoomScale() == minimumZoomScale());
}

ZoomingPage::Fit KPIPCZoomingScrollView::fitFor(const QSizeF& pictureSize) const {
  if (pictureSize.isEmpty()) return {};
  // A large photo counts as large as the screen has pixels for it.
  const QSizeF pixels = Phone::shared().size * Phone::shared().scale;
  const double side = std::max(pixels.width(), pixels.height());
  const QSizeF size = pictureSize.scaled(pictureSize.boundedTo({side, side}), Qt::KeepAspectRatio);

  Fit fit{size, fittingScale(size), 3, fittingScale(size)};
  if (zoomsToFill_ && std::abs(width() / height() - size.width() / size.height()) < 0.17) {
    fit.start =
        std::clamp(std::max(width() / size.width(), height() / size.height()), fit.minimum, fit.maximum);
  }
  return fit;
}
