#include "chat/conversations/session_alertview.h"

#include "api/accountx.h"
#include "api/router.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

constexpr double kHeight = 38;
constexpr double kAlertMargin = 10;
constexpr double kMiddleOfMarks = 30;  // where the second mark ends, from the right

void show(ImageView& view, const char* name) {
  view.setImage(name ? images::pngImageNamed(QString("blue122/") + name) : Image());
  view.sizeToFit();
}

}  // namespace

SessionAlertview::SessionAlertview(const QRectF& frame)
    : View(frame),
      alertImage_(std::make_shared<ImageView>()),
      actionImage_(std::make_shared<ImageView>()),
      rightImage_(std::make_shared<ImageView>()),
      textLabel_(std::make_shared<Label>()) {
  setAutoresizing(kFlexibleWidth);
  textLabel_->setFont(Font::system(14));
  for (const std::shared_ptr<View>& view :
       std::initializer_list<std::shared_ptr<View>>{alertImage_, textLabel_, actionImage_, rightImage_}) {
    addSubview(view);
  }
}

void SessionAlertview::setType(unsigned type) {
  const bool isOffline = type & Accountx::kNoNetwork;
  if (!isOffline && !(type & (Accountx::kDesktopAndPhone | Accountx::kDesktopOnly))) return;
  frame::setHeight(*this, kHeight);
  show(*alertImage_, isOffline ? "news_top_1" : "news_top_2");
  show(*actionImage_, isOffline ? nullptr : "list_triangle");
  show(*rightImage_, isOffline ? nullptr : (type & Accountx::kDesktopAndPhone) ? "news_top_4" : "news_top_3");
  textLabel_->setText(localized(isOffline ? "当前网络不可用，请检查您的网络设置！" : "正在使用YW 电脑版"));
  textLabel_->setTextColor(isOffline ? Qt::black : Qt::white);
  setBackgroundColor(isOffline ? rgb(255, 238, 122) : rgb(96, 108, 116));
  setNeedsLayout();
  if (isOffline || !gestureRecognizers().empty()) return;
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([](GestureRecognizer&) { router::openDesktopClient(); });
  addGestureRecognizer(tap);
}

void SessionAlertview::layoutSubviews() {
  View::layoutSubviews();
  frame::setX(*alertImage_, kAlertMargin);
  frame::setMaxX(*actionImage_, width() - kAlertMargin);
  frame::setMaxX(*rightImage_, width() - kMiddleOfMarks);
  const double left = frame::maxX(*alertImage_) + kAlertMargin;
  const double right = rightImage_->image().isNull() ? width() : frame::minX(*rightImage_);
  textLabel_->setFrame({left, 0, right - kAlertMargin - left, textLabel_->font().lineHeight()});
  for (const auto& view : subviews()) frame::setCenterY(*view, height() / 2);
}
