#include "platform/views/bars/tool_bar.h"

#include "platform/views/bars/bar_button_item.h"
#include "platform/views/tree/image_view.h"

namespace {

constexpr double kToolSide = 8;

}  // namespace

ToolBar::ToolBar(const QRectF& frame)
    : View(frame), picture_(std::make_shared<ImageView>()), line_(std::make_shared<View>()) {
  addSubview(picture_);
  addSubview(line_);
  setLook(look_);
}

ToolBar::~ToolBar() = default;

void ToolBar::setLook(const BarLook& look) {
  look_ = look;
  setBackgroundColor(look.background);
  picture_->setImage(look.backgroundImage);
  line_->setBackgroundColor(palette::hairline());
  line_->setHidden(!look.showsLine);
  for (const auto& item : items_) item->setTint(look.tint);
}

void ToolBar::setItems(const Items& items) {
  for (const auto& item : items_) {
    if (item->view() && item->view()->superview() == this) item->view()->removeFromSuperview();
  }
  items_ = items;
  for (const auto& item : items_) {
    item->setTint(look_.tint);
    if (item->view()) addSubview(item->view());
  }
  setNeedsLayout();
}

void ToolBar::layoutSubviews() {
  picture_->setFrame(bounds());
  line_->setFrame({0, 0, width(), 0.5});
  double taken = 0;
  int flexible = 0;
  for (const auto& item : items_) {
    taken += item->width();
    flexible += item->isFlexible();
  }
  // An item as wide as the bar leaves no room for margins.
  const double side = std::clamp((width() - taken) / 2, 0.0, kToolSide);
  const double share = flexible ? std::max(0.0, width() - taken - 2 * side) / flexible : 0;
  double x = side;
  for (const auto& item : items_) {
    const double wide = item->isFlexible() ? share : item->width();
    if (item->view()) {
      const double high = item->button() ? height() : std::min(height(), item->view()->frame().height());
      item->view()->setFrame({x, (height() - high) / 2, wide, high});
    }
    x += wide;
  }
}
