#include "platform/device/photos/picker/picker_crop_screen.h"

#include "platform/base/queue.h"
#include "platform/device/photos/picker/picker_parts.h"
#include "platform/device/photos/picture_file.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"

namespace {

constexpr double kLargestZoom = 4;
constexpr int kLargestSide = 1280;

// The picture shows, and can be dragged, also beside the square.
struct CropWindow : ScrollView {
  using ScrollView::ScrollView;
  bool pointInside(const QPointF&) const override { return true; }
  // A mouse has no second finger: its wheel zooms.
  bool wheelTurned(const Wheel& wheel) override {
    if (wheel.magnification != 1 || wheel.phase != Wheel::Phase::kNone) return ScrollView::wheelTurned(wheel);
    setZoomScale(std::clamp(zoomScale() * std::pow(1.002, wheel.delta.y()), 1.0, kLargestZoom));
    return true;
  }
};

struct Shade : View {
  Shade(const QRectF& frame, const QRectF& clear) : View(frame), square(clear) {
    setUserInteractionEnabled(false);
  }
  void draw(QPainter& painter) override {
    QPainterPath around;
    around.addRect(bounds());
    around.addRect(square);
    painter.fillPath(around, white(0, 0.6));
    painter.setPen(QPen(white(1, 0.8), 1));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(square.adjusted(0.5, 0.5, -0.5, -0.5));
  }

  const QRectF square;
};

}  // namespace

void PickerCropScreen::viewDidLoad() {
  ViewController::viewDidLoad();
  const QRectF screen = Phone::shared().screenBounds();
  view()->setBackgroundColor(Qt::black);
  view()->setClipsToBounds(true);
  const QRectF square(0, (screen.height() - picker_parts::kBottomBarHeight - screen.width()) / 2,
                      screen.width(), screen.width());
  addPicture(square);
  view()->addSubview(std::make_shared<Shade>(screen, square));

  const auto bar = picker_parts::addBottomBar(*view());
  const bool isTaken = picker_.sourceType == ImagePickerController::SourceType::kCamera;
  picker_parts::addBarButton(*bar, Qt::LeftEdge, isTaken ? "重拍" : "取消",
                             [this] { picker_.popViewControllerAnimated(true); });
  const auto use =
      picker_parts::addBarButton(*bar, Qt::RightEdge, isTaken ? "使用照片" : "选取", [this] { choose(); });
  key_buttons::confirmWith(use);
}

void PickerCropScreen::addPicture(const QRectF& square) {
  const QSizeF size =
      QSizeF(media_.originalImage.size()).scaled(square.size(), Qt::KeepAspectRatioByExpanding);
  picture_ = std::make_shared<ImageView>(QRectF(QPointF(), size));
  picture_->setImage(picture_file::onPaper(media_.originalImage));

  window_ = std::make_shared<CropWindow>(square);
  window_->setClipsToBounds(false);
  window_->setShowsVerticalIndicator(false);
  window_->setShowsHorizontalIndicator(false);
  window_->setAlwaysBounceVertical(true);
  window_->setAlwaysBounceHorizontal(true);
  window_->setMaximumZoomScale(kLargestZoom);
  zooming_.viewForZooming = [this](ScrollView&) { return picture_.get(); };
  window_->setDelegate(delegateOf(this, &PickerCropScreen::zooming_));
  window_->addSubview(picture_);
  window_->setContentSize(size);
  window_->setContentOffset({(size.width() - square.width()) / 2, (size.height() - square.height()) / 2});

  const auto doubleTap = std::make_shared<TapGestureRecognizer>();
  doubleTap->numberOfTapsRequired = 2;
  doubleTap->addAction(
      [this](GestureRecognizer&) { window_->setZoomScale(window_->zoomScale() > 1 ? 1 : 2, true); });
  window_->addGestureRecognizer(doubleTap);
  view()->addSubview(window_);
}

void PickerCropScreen::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  picker_.setNavigationBarHidden(true, animated);
}

void PickerCropScreen::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  cutting_.renew();
  if (picker_.sourceType != ImagePickerController::SourceType::kCamera &&
      picker_.topViewController().get() != this) {
    picker_.setNavigationBarHidden(false, animated);
  }
}

// A photo has tens of megabytes, which the window doesn't wait for.
void PickerCropScreen::choose() {
  cutting_.renew();
  const auto done = cutting_.onMain([this](const QImage& square) {
    PickedMedia media = media_;
    media.editedImage = square;
    picker_.choose(media);
  });
  picker_parts::worker().async([original = media_.originalImage, square = chosenSquare(), done] {
    const QImage cut = original.copy(square);
    done(cut.width() > kLargestSide ? cut.scaledToWidth(kLargestSide, Qt::SmoothTransformation) : cut);
  });
}

QRect PickerCropScreen::chosenSquare() const {
  const QSize original = media_.originalImage.size();
  const QRectF shown = window_->convert(window_->bounds(), picture_.get());
  const double pixels = original.width() / picture_->width();
  // While it bounces, the window looks beyond the picture.
  const int side =
      std::clamp(qRound(shown.width() * pixels), 1, std::min(original.width(), original.height()));
  return {std::clamp(qRound(shown.x() * pixels), 0, original.width() - side),
          std::clamp(qRound(shown.y() * pixels), 0, original.height() - side), side, side};
}
