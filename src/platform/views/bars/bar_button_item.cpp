#include "platform/views/bars/bar_button_item.h"

#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"

namespace {

constexpr double kMargin = 8;  // beside a title or picture, so that it is easily hit
constexpr double kLeastWidth = 36;

}  // namespace

BarButtonItem::BarButtonItem(const QString& title, Action action) {
  makeButton(std::move(action));
  BarButtonItem::setTitle(title);
}

BarButtonItem::BarButtonItem(const Image& image, const Image& highlighted, Action action) {
  makeButton(std::move(action));
  setImage(image, highlighted);
}

BarButtonItem::BarButtonItem(std::shared_ptr<View> customView) : view_(std::move(customView)) {}

BarButtonItem::~BarButtonItem() = default;

void BarButtonItem::makeButton(Action action) {
  button_ = std::make_shared<Button>(Button::Kind::kSystem);
  button_->setFont(Font::system(16));
  button_->addAction(ControlEvent::kTouchUpInside, [this, action = std::move(action)](Control&) {
    const auto kept = weak_from_this().lock();  // the action may replace the item
    if (action) action(*this);
  });
  view_ = button_;
}

std::shared_ptr<BarButtonItem> BarButtonItem::done(Action action) {
  return std::make_shared<BarButtonItem>(QString::fromUtf8("完成"), std::move(action));
}

std::shared_ptr<BarButtonItem> BarButtonItem::cancel(Action action) {
  return std::make_shared<BarButtonItem>(QString::fromUtf8("取消"), std::move(action));
}

std::shared_ptr<BarButtonItem> BarButtonItem::flexibleSpace() {
  auto item = std::make_shared<BarButtonItem>(nullptr);
  item->isFlexible_ = true;
  return item;
}

void BarButtonItem::setTitle(const QString& title) {
  title_ = title;
  if (!button_) return;
  button_->setTitle(title);
  if (View* bar = button_->superview()) bar->setNeedsLayout();
}

void BarButtonItem::setImage(const Image& image, const Image& highlighted) {
  if (!button_) return;
  button_->setImage(image);
  if (!highlighted.isNull()) button_->setImage(highlighted, Control::kHighlighted);
  if (View* bar = button_->superview()) bar->setNeedsLayout();
}

void BarButtonItem::setEnabled(bool enabled) {
  isEnabled_ = enabled;
  if (const auto control = std::dynamic_pointer_cast<Control>(view_)) control->setEnabled(enabled);
}

void BarButtonItem::setTitleColor(const QColor& color, unsigned state) {
  if (!button_) return;
  if (state == Control::kNormal) ownColor_ = color;
  button_->setTitleColor(color, state);
}

void BarButtonItem::setTint(const QColor& tint) {
  if (!button_ || ownColor_.isValid()) return;
  button_->setTitleColor(tint);
  button_->setTitleColor(faded(tint, 0.4), Control::kDisabled);
}

void BarButtonItem::setWidth(double width) {
  ownWidth_ = width;
  if (View* bar = view_ ? view_->superview() : nullptr) bar->setNeedsLayout();
}

double BarButtonItem::width() const {
  if (ownWidth_ > 0 || !view_) return ownWidth_;
  if (!button_) return view_->frame().width();
  return std::max(kLeastWidth, button_->sizeThatFits({320, 44}).width() + 2 * kMargin);
}
