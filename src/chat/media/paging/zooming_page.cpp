#include "chat/media/paging/zooming_page.h"

#include <cmath>
#include <QKeyEvent>

ZoomingPage::ZoomingPage() {
  addSubview(imageView_);
  setShowsHorizontalIndicator(false);
  setShowsVerticalIndicator(false);
  setDecelerationRate(ScrollMotion::kFastRate);
  events_->viewForZooming = [this](ScrollView&) -> View* { return imageView_.get(); };
  events_->didZoom = [this](ScrollView&) { didZoom(); };
  setDelegate(events_);
}

void ZoomingPage::prepareForReuse() {
  index = -1;
  setTransform({});
  setPicture({});
}

void ZoomingPage::setPicture(const ShownPicture& picture) {
  sharpening_.cancel();
  isSharpened_ = false;
  picture_ = picture;
  imageView_->setImage(picture.image());
  imageView_->setAnimation(picture.animation());
  setMaxMinZoomScalesForCurrentBounds();
}

double ZoomingPage::fittingScale(const QSizeF& size) const {
  return size.isEmpty() ? 1 : std::min({1.0, width() / size.width(), height() / size.height()});
}

void ZoomingPage::setMaxMinZoomScalesForCurrentBounds() {
  if (bounds().isEmpty()) return;
  const Fit fit = fitFor(picture_.size());
  imageView_->setBounds({QPointF(), fit.size});
  setMinimumZoomScale(fit.minimum);
  setMaximumZoomScale(fit.maximum);
  setZoomScale(fit.start);
  const QSizeF beyond = (contentSize() - bounds().size()).expandedTo({0, 0});
  setContentOffset({beyond.width() / 2, fit.beginsAtTop ? 0 : beyond.height() / 2});
}

void ZoomingPage::sizeDidChange(const QSizeF& old) {
  ScrollView::sizeDidChange(old);
  setMaxMinZoomScalesForCurrentBounds();
}

void ZoomingPage::didZoom() {
  // In whole points, or a picture that just fits could be pushed about by a hair, and would keep the drag
  // from the pager.
  constexpr double kHair = 1e-6;
  const QSizeF size = imageView_->frame().size();
  setContentSize({std::floor(size.width() + kHair), std::floor(size.height() + kHair)});
  const auto middle = [](double length, double room) {
    return std::max(0.0, std::floor((room - length) / 2 + kHair)) + length / 2;
  };
  imageView_->setCenter({middle(size.width(), width()), middle(size.height(), height())});
  placeOverlays();
  sharpenIfBlurred();
}

// Who can't read the small print zooms in, or makes the window larger.
void ZoomingPage::draw(QPainter&) { sharpenIfBlurred(); }

void ZoomingPage::sharpenIfBlurred() {
  if (isSharpened_ || !picture_.isBlurredAt(imageView_->frame().width())) return;
  isSharpened_ = true;
  sharpening_.start([picture = picture_] { return picture.readSharper(); },
                    [this](const ShownPicture& sharp) {
                      if (sharp.isNull()) return;
                      picture_ = sharp;
                      imageView_->setImage(sharp.image());
                    });
}

void ZoomingPage::toggleZoom(const QPointF& screenPoint) {
  if (picture_.isNull()) return;
  if (zoomScale() > minimumZoomScale()) return setZoomScale(minimumZoomScale(), true);
  setScrollEnabled(true);
  zoomToRect({imageView_->fromScreen(screenPoint), QSizeF(1, 1)}, true);
}

bool ZoomingPage::handleKey(const QKeyEvent& event) {
  constexpr double kFactor = 1.6;
  const auto zoom = [this](double scale) {
    setScrollEnabled(true);
    setZoomScale(scale, true);
    return true;
  };
  const auto move = [this](double direction) {
    const QPointF way = transform().inverted().map(QPointF(0, direction * frame().height() / 3));
    setContentOffset(restingOffset(contentOffset() + way), true);
    return true;
  };
  switch (event.key()) {
    case Qt::Key_Plus:
    case Qt::Key_Equal:
      return zoom(zoomScale() * kFactor);
    case Qt::Key_Minus:
      return zoom(zoomScale() / kFactor);
    case Qt::Key_0:
      return zoom(minimumZoomScale());
    case Qt::Key_Up:
      return move(-1);
    case Qt::Key_Down:
      return move(1);
    default:
      return false;
  }
}
