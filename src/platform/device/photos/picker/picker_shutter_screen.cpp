#include "platform/device/photos/picker/picker_shutter_screen.h"

#include "platform/device/photos/picker/picker_parts.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/text/label.h"

namespace {

struct Shutter : Button {
  using Button::Button;
  void draw(QPainter& painter) override {
    painter.setPen(QPen(Qt::white, 4));
    painter.setBrush(Qt::NoBrush);
    painter.drawEllipse(bounds().adjusted(2, 2, -2, -2));
    painter.setPen(Qt::NoPen);
    painter.setBrush(isHighlighted() ? Qt::gray : Qt::white);
    painter.drawEllipse(bounds().adjusted(6.5, 6.5, -6.5, -6.5));
  }
  QString shownText() const override { return "拍照"; }
};

}  // namespace

void PickerShutterScreen::viewDidLoad() {
  ViewController::viewDidLoad();
  view()->setBackgroundColor(Qt::black);
  camera_ = std::make_shared<CameraView>(view()->bounds().adjusted(0, 0, 0, -picker_parts::kBottomBarHeight));
  camera_->setAutoresizing(kFlexibleWidth | kFlexibleHeight);
  camera_->setFills(false);  // all that will be in the picture
  view()->addSubview(camera_);
  camera_->didFail = [notice = picker_parts::addEmptyLabel(*view())] { notice->setText("设备不可用"); };

  const auto bar = picker_parts::addBottomBar(*view());
  back_ = picker_parts::addBarButton(*bar, Qt::LeftEdge, {},
                                     [this] { taken_.isNull() ? picker_.cancel() : setTaken({}); });
  use_ = picker_parts::addBarButton(*bar, Qt::RightEdge, "使用照片",
                                    [this] { picker_.choose(PickedMedia{.originalImage = taken_}); });
  shutter_ = std::make_shared<Shutter>(QRectF(0, 0, 58, 58));
  shutter_->setCenter(bar->bounds().center());
  shutter_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { take(); });
  bar->addSubview(shutter_);
  key_buttons::confirmWith(shutter_);
  key_buttons::confirmWith(use_);
}

void PickerShutterScreen::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  picker_.setNavigationBarHidden(true, animated);
  setTaken(taken_);
}

void PickerShutterScreen::viewDidDisappear(bool animated) {
  ViewController::viewDidDisappear(animated);
  camera_->stop();
}

void PickerShutterScreen::take() {
  const QImage picture = camera_->picture();
  if (picture.isNull()) return;
  if (picker_.allowsEditing) return picker_.choose(PickedMedia{.originalImage = picture});
  setTaken(picture);
}

void PickerShutterScreen::setTaken(const QImage& picture) {
  taken_ = picture;
  taken_.isNull() ? camera_->start() : camera_->stop();
  back_->setTitle(taken_.isNull() ? "取消" : "重拍");
  use_->setHidden(taken_.isNull());
  shutter_->setHidden(!taken_.isNull());
}
