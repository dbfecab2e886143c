#include "platform/views/bars/tab_bar.h"

#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controls/control.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/image_view.h"

// Picture above title. It answers to the touch itself, not to its end: tabs change at once.
class TabBar::Tab final : public Control {
 public:
  std::shared_ptr<ImageView> picture = std::make_shared<ImageView>();
  std::shared_ptr<Label> title = std::make_shared<Label>();

  Tab() {
    title->setFont(Font::system(10));
    title->setAlignment(TextAlignment::kCenter);
    addSubview(picture);
    addSubview(title);
  }

  // The selected one may lead further each time. Whoever chooses one by a double click means only that.
  void touchesBegan(Touch& touch) override {
    if (touch.tapCount() == 1) setTakesEveryClick(isSelected());
    Control::touchesBegan(touch);
  }

  void layoutSubviews() override {
    const QSizeF size = picture->image().size();
    picture->setFrame(
        {(width() - size.width()) / 2, 4 + (28 - size.height()) / 2, size.width(), size.height()});
    title->setFrame({0, 33, width(), 12});
  }
};

TabBar::TabBar(const QRectF& frame)
    : View(frame), defaultVersion_(defaultLook().version()), line_(std::make_shared<View>()) {
  addSubview(line_);
  applyLook(defaultLook().look());
}

TabBar::~TabBar() {
  for (const auto& item : items_) item->changed_ = nullptr;
}

DefaultBarLook& TabBar::defaultLook() {
  static DefaultBarLook look("TabBarLook", {.titleColor = palette::secondaryText()});
  return look;
}

void TabBar::didMoveToWindow() {
  setNeedsLayout();
  defaultChanges_ = window() ? defaultLook().whenChanged([this] { setNeedsLayout(); }) : Observation();
}

void TabBar::applyLook(const BarLook& look) {
  look_ = look;
  setBackgroundColor(look.background);
  line_->setBackgroundColor(rgb(195, 195, 195));
  line_->setHidden(!look.showsLine);
  for (size_t i = 0; i < items_.size(); ++i) showItem(i);
}

void TabBar::setItems(const Items& items) {
  for (const auto& item : items_) item->changed_ = nullptr;
  for (const auto& tab : tabs_) tab->removeFromSuperview();
  items_ = items;
  tabs_.clear();
  for (size_t i = 0; i < items_.size(); ++i) {
    auto tab = std::make_shared<Tab>();
    tab->addAction(ControlEvent::kTouchDown, [this, i](Control&) {
      if (pressed) pressed(int(i));
    });
    addSubview(tab);
    tabs_.push_back(tab);
    items_[i]->changed_ = [this, i] { showItem(i); };
    showItem(i);
  }
  setNeedsLayout();
}

void TabBar::setSelectedIndex(int index) {
  selected_ = index;
  for (size_t i = 0; i < items_.size(); ++i) showItem(i);
}

void TabBar::showItem(size_t index) {
  const TabBarItem& item = *items_[index];
  const bool isSelected = int(index) == selected_;
  const bool hasOwn = isSelected && !item.selectedImage().isNull();
  Tab& tab = *tabs_[index];
  tab.setSelected(isSelected);
  tab.picture->setImage(hasOwn ? item.selectedImage() : item.image());
  tab.title->setText(item.title());
  tab.title->setTextColor(isSelected ? look_.tint : look_.titleColor);
  tab.setNeedsLayout();
}

void TabBar::layoutSubviews() {
  if (defaultVersion_ != defaultLook().version()) {
    defaultVersion_ = defaultLook().version();
    applyLook(defaultLook().look());
  }
  line_->setFrame({0, 0, width(), 0.5});
  const double wide = tabs_.empty() ? 0 : width() / double(tabs_.size());
  for (size_t i = 0; i < tabs_.size(); ++i) tabs_[i]->setFrame({double(i) * wide, 0, wide, height()});
}
