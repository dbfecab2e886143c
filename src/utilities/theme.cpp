#include "utilities/theme.h"

#include "platform/base/user_defaults.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/controls/button.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "utilities/images.h"

#include <atomic>
#include <QLinearGradient>

namespace {

std::atomic<int> theme{ThemeManager::kBlue};

struct Colors {
  QRgb blue, green, pink, purple;

  QColor now() const {
    switch (theme) {
      case ThemeManager::kGreen:
        return green;
      case ThemeManager::kPink:
        return pink;
      case ThemeManager::kPurple:
        return purple;
      default:
        return blue;
    }
  }
};

constexpr Colors kCellHighlighted{qRgb(216, 240, 255), qRgb(136, 241, 136), qRgb(255, 192, 192),
                                  qRgb(238, 194, 240)};
constexpr Colors kButton{qRgb(72, 173, 236), qRgb(31, 180, 31), qRgb(225, 37, 37), qRgb(179, 61, 186)};
constexpr Colors kButtonPressed{qRgb(25, 131, 227), qRgb(25, 151, 24), qRgb(190, 20, 20), qRgb(146, 40, 153)};
// Darker than the buttons where that would be hard to see or to read on white.
constexpr Colors kTint{qRgb(29, 147, 221), qRgb(25, 151, 24), qRgb(225, 37, 37), qRgb(179, 61, 186)};
constexpr Colors kText{qRgb(20, 118, 190), qRgb(20, 133, 20), qRgb(225, 37, 37), qRgb(179, 61, 186)};
constexpr Colors kLight{qRgb(211, 237, 255), qRgb(216, 255, 211), qRgb(255, 225, 226), qRgb(248, 226, 249)};
constexpr Colors kEmoticonLine{qRgb(0, 174, 241), qRgb(57, 173, 34), qRgb(239, 119, 122),
                               qRgb(224, 138, 229)};
constexpr Colors kNotice{qRgb(70, 170, 236), qRgb(40, 209, 40), qRgb(241, 66, 66), qRgb(199, 71, 207)};
// The bar's gradient begins at the skin's colour of buttons, but white must be readable on it.
constexpr Colors kBarTop{qRgb(70, 170, 236), qRgb(25, 151, 24), qRgb(225, 37, 37), qRgb(179, 61, 186)};
constexpr Colors kBarEnd{qRgb(79, 182, 238), qRgb(31, 163, 31), qRgb(232, 58, 58), qRgb(191, 78, 198)};
constexpr Colors kChatRecord{qRgb(57, 94, 123), qRgb(57, 110, 57), qRgb(140, 70, 70), qRgb(110, 65, 115)};
constexpr Colors kOwnBubblePressed{qRgb(190, 213, 230), qRgb(194, 230, 190), qRgb(230, 203, 203),
                                   qRgb(223, 203, 224)};

}  // namespace

QString themeFolder() {
  const QString skin = UserDefaults::standard().text(kSkinSetting);
  return (skin == "green" || skin == "pink" || skin == "purple" ? skin : QString("blue")) + "122";
}

Image themeImage(const QString& name) {
  return images::pngImageNamed(name.contains('/') ? name : themeFolder() + '/' + name);
}

void appendBackItemStyleWhite(BarButtonItem& item, bool isWhite) {
  const QColor color = isWhite ? Qt::white : Qt::black;
  item.setImage(NavigationBar::backArrow(color));
  item.setTitleColor(color);
  // Where a bar puts its own way back.
  if (item.button()) item.button()->setHorizontalAlignment(HorizontalAlignment::kLeft);
}

void ThemeManager::setThemeColor(int index) { theme = index; }

void ThemeManager::setTheme() {
  palette::currentTint = kTint.now().rgb();
  NavigationBar::defaultLook().set({.background = kBarTop.now(),
                                    .backgroundImage = navigationBarImage(),
                                    .tint = Qt::white,
                                    .titleColor = Qt::white,
                                    .titleFont = Font::boldSystem(18),
                                    .showsLine = false});
  TabBar::defaultLook().set(
      {.background = {246, 246, 248}, .tint = kTint.now(), .titleColor = palette::secondaryText()});
}

QColor ThemeManager::themeCellHighlightedColor() { return kCellHighlighted.now(); }
QColor ThemeManager::themeButtonColor() { return kButton.now(); }
QColor ThemeManager::themeButtonColorHighlight() { return kButtonPressed.now(); }
QColor ThemeManager::themeColor_light() { return kLight.now(); }
QColor ThemeManager::themeEmoticonLineColor() { return kEmoticonLine.now(); }
QColor ThemeManager::themeStatusbarNoticeBackgroundColor() { return kNotice.now(); }
QColor ThemeManager::themeTextColor() { return kText.now(); }
QColor ThemeManager::themeToolbarBlackColor() { return {43, 47, 50}; }
QColor ThemeManager::themeChatRecordColor() { return kChatRecord.now(); }

QColor ThemeManager::themeBubbleColorWithRight(bool isRight, bool isHighlighted) {
  if (isRight) return isHighlighted ? kOwnBubblePressed.now() : kLight.now();
  return isHighlighted ? QColor(214, 214, 214) : QColor(228, 232, 236);
}

Image ThemeManager::navigationBarImage() {
  const Phone& phone = Phone::shared();
  const QSizeF size(phone.size.width(), phone.statusBarHeight + phone.navigationBarHeight);
  return Image(size, [top = kBarTop.now(), bottom = kBarEnd.now()](QPainter& painter, const QRectF& target) {
    QLinearGradient gradient(target.topLeft(), target.bottomLeft());
    gradient.setColorAt(0, top);
    gradient.setColorAt(1, bottom);
    painter.fillRect(target, gradient);
  });
}
