#include "chat/media/doodle/pen_and_eraser_edit_view.h"

#include "platform/base/delegate.h"
#include "platform/views/controls/slider.h"
#include "platform/views/tree/color.h"
#include "utilities/images.h"

namespace {

constexpr QRectF kSizeView(109, 4, 27, 27);

// A thick track, on whose very ends the middle of the handle can stand.
class BGSlider : public Slider {
 public:
  explicit BGSlider(const QRectF& frame) : Slider(frame) {
    const auto track = [](const QColor& color) {
      return images::imageWithColor(color, 7, {15, 15}).resizable({7, 7, 7, 7});
    };
    setThumbImage(images::pngImageNamed("blue122/scrawl_pencil_btn"));
    setTrackImages(track(rgb(112, 218, 102)), track(rgb(103, 103, 103)));
  }

  QRectF trackRect(const QRectF& bounds) const override {
    const QRectF track = Slider::trackRect(bounds);
    return {track.x(), (bounds.height() - 15) / 2, track.width(), 15};
  }
  QRectF thumbRect(const QRectF& bounds, const QRectF& track, double value) const override {
    QRectF thumb = Slider::thumbRect(bounds, track, value);
    thumb.moveLeft(track.x() + value * track.width() - thumb.width() / 2);
    return thumb;
  }
};

}  // namespace

PenAndEraserEditView::PenAndEraserEditView()
    : DoodlePopup({140, 35}), slider_(std::make_shared<BGSlider>(QRectF(9, 0, 90, 35))) {
  addSubview(slider_);
  slider_->addAction(ControlEvent::kValueChanged, [this](Control&) { setNeedsDisplay(); });
  for (const auto event : {ControlEvent::kTouchUpInside, ControlEvent::kTouchUpOutside}) {
    slider_->addAction(event, [this](Control&) {
      ask(delegate, &PenAndEraserEditViewDelegate::sliderValueChange, *this, lineWidth());
    });
  }
}

double PenAndEraserEditView::lineWidth() const { return 1 + 19 * slider_->value(); }

void PenAndEraserEditView::showFromView(const View& button, double width) {
  slider_->setValue((width - 1) / 19);
  // The eraser's button is the last: its balloon keeps to the screen.
  DoodlePopup::showFromView(button, isEraser ? 121 : 86, isEraser ? 112 : 79);
}

void PenAndEraserEditView::draw(QPainter& painter) {
  DoodlePopup::draw(painter);
  painter.fillRect(kSizeView, rgb(103, 103, 103));
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawEllipse(kSizeView.center(), lineWidth() / 2, lineWidth() / 2);
}
