#include "feed/compose/circle_send_display_bar.h"

#include "feed/text/label_model.h"
#include "platform/base/localized.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"

CircleSendDisplayBar::CircleSendDisplayBar(const QRectF& frame)
    : View(frame),
      positionIcon_(std::make_shared<ImageView>(themeImage("blue122/icon-s2.png"))),
      recvDeptIcon_(std::make_shared<ImageView>(themeImage("blue122/icon-s1.png"))),
      positionData_(std::make_shared<Label>()),
      recvDepts_(std::make_shared<Label>()) {
  View::setBackgroundColor(Qt::white);
  frame::setOrigin(*positionIcon_, {10, 4});
  positionData_->setFont(Font::system(13));
  positionData_->setTextColor(LabelModel::linkColor());
  positionData_->setText(localized("正在获取位置信息..."));
  recvDepts_->setFont(Font::system(13));
  recvDepts_->setTextColor(rgb(47, 47, 47));
  addSubview(positionIcon_);
  addSubview(positionData_);
  addSubview(recvDeptIcon_);
  addSubview(recvDepts_);
  changeAll();

  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([this](GestureRecognizer& recognizer) {
    const bool isPosition = recognizer.location().x() < pressPlaces().front().right();
    if (const auto& action = isPosition ? touchPositionData : touchRecvDepts) action();
  });
  addGestureRecognizer(tap);
}

std::vector<QRectF> CircleSendDisplayBar::pressPlaces() const {
  const double middle = frame::minX(*recvDeptIcon_) - 5;
  return {{5, 0, middle - 5, height()}, {middle, 0, width() - 5 - middle, height()}};
}

void CircleSendDisplayBar::setPositionDataText(const QString& text) { positionData_->setText(text); }

void CircleSendDisplayBar::changeAll() { showRange("blue122/icon-s1.png", localized("全部")); }

void CircleSendDisplayBar::changeDept() { showRange("blue122/icon-s3.png", localized("组织结构")); }

void CircleSendDisplayBar::showRange(const QString& picture, const QString& text) {
  recvDepts_->setText(text);
  frame::setSize(*recvDepts_, recvDepts_->sizeThatFits({}));
  frame::setOrigin(*recvDepts_, {width() - 10 - recvDepts_->width(), 5});
  recvDeptIcon_->setImage(themeImage(picture));
  frame::setOrigin(*recvDeptIcon_, {frame::minX(*recvDepts_) - 5 - recvDeptIcon_->width(), 4});
  const double left = frame::maxX(*positionIcon_) + 2;
  positionData_->setFrame({left, 5, frame::minX(*recvDeptIcon_) - 6 - left, recvDepts_->height()});
}
