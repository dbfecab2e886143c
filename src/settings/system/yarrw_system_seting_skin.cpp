#include "settings/system/yarrw_system_seting_skin.h"

#include "platform/base/notification_center.h"
#include "platform/base/user_defaults.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/rows/page.h"
#include "utilities/geometry.h"
#include "utilities/images.h"
#include "utilities/theme.h"

namespace {

// In the order of ThemeManager::Theme.
constexpr struct {
  const char* name;
  QRgb color;
} kSkins[] = {{"blue", qRgb(70, 170, 236)},
              {"green", qRgb(31, 180, 31)},
              {"pink", qRgb(225, 37, 37)},
              {"purple", qRgb(179, 61, 186)}};

QString storedSkin() { return UserDefaults::standard().text(kSkinSetting); }

}  // namespace

void YARRWSystemSetingSkin::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  const double side = (page::width() - 20 - 24) / 4;
  for (int index = 0; index < int(std::size(kSkins)); ++index) {
    const QRectF place(10 + index * (side + 8), 17, side, side);
    const auto shadow = std::make_shared<View>(place.adjusted(0, 0, 0.75, 0.75));
    shadow->setBackgroundColor(white(0.5, 0.5));
    shadow->setCornerRadius(2);
    view()->addSubview(shadow);
    const auto square = std::make_shared<Button>(place);
    square->setBackgroundColor(Qt::white);
    square->setCornerRadius(2);
    square->setImage(images::imageWithColor(kSkins[index].color, {side - 4, side - 4}));
    square->addAction(ControlEvent::kTouchUpInside, [this, index](Control&) { choose(index); });
    view()->addSubview(square);
    squares_.push_back(square);
  }
  myImage_ = std::make_shared<ImageView>(images::pngImageNamed("blue122/img_choose").tinted(Qt::white));
  myImage_->setHidden(true);
  view()->addSubview(myImage_);
  addMyChoiceSign();
}

void YARRWSystemSetingSkin::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  originalTheme_ = storedSkin();
}

void YARRWSystemSetingSkin::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  if (storedSkin() != originalTheme_) postNotification(kChangeBackgroundSuiteNotification);
}

void YARRWSystemSetingSkin::choose(int index) {
  const QString name = kSkins[index].name;
  if (name == storedSkin()) return;
  UserDefaults::standard().set(kSkinSetting, name);
  ThemeManager::setThemeColor(index);
  ThemeManager::setTheme();
  addMyChoiceSign();
  if (auto* stack = dynamic_cast<SBNavigationController*>(navigationController())) stack->reCapture();
}

void YARRWSystemSetingSkin::addMyChoiceSign() {
  for (size_t index = 0; index < squares_.size(); ++index) {
    if (storedSkin() != kSkins[index].name) continue;
    frame::setMaxX(*myImage_, frame::maxX(*squares_[index]) - 5);
    frame::setMaxY(*myImage_, frame::maxY(*squares_[index]) - 5);
    myImage_->setHidden(false);
  }
}
