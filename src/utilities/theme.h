#pragma once

#include "platform/views/tree/image.h"

#include <QColor>
#include <QString>

// The skin: four colours in which the program comes. Pictures follow the setting kSkinSetting, colours the
// index that whoever changes the setting passes on. Any thread, unless told otherwise.

inline const QString kSkinSetting = "SkinSetting";  // "blue", "green", "pink" or "purple"
// Posted by the screen that has changed the skin, when it is left.
inline const QString kChangeBackgroundSuiteNotification = "changeBackgroundSuiteNotification";

// The folder of the skin's pictures: "blue122", also for an unknown skin.
QString themeFolder();
// The skin's picture of that name; a name that says its folder ("blue122/choose_2") is taken as it stands.
Image themeImage(const QString& name);

class BarButtonItem;

// Makes the item a way back: an arrow before its title, both white or both black. Main thread.
void appendBackItemStyleWhite(BarButtonItem& item, bool isWhite);

class ThemeManager {
 public:
  enum Theme { kBlue = 0, kGreen = 1, kPink = 2, kPurple = 3 };

  // Any other index acts as blue.
  static void setThemeColor(int index);
  // Gives all navigation and tab bars that have no look of their own that of the skin. Main thread.
  static void setTheme();

  static QColor themeCellHighlightedColor();
  static QColor themeButtonColor();
  static QColor themeButtonColorHighlight();
  static QColor themeColor_light();
  static QColor themeEmoticonLineColor();
  static QColor themeStatusbarNoticeBackgroundColor();
  static QColor themeTextColor();
  static QColor themeToolbarBlackColor();
  static QColor themeChatRecordColor();
  // Of a message: one's own stand on the right.
  static QColor themeBubbleColorWithRight(bool isRight, bool isHighlighted);

  // As wide as the screen and as high as navigation and status bar together.
  static Image navigationBarImage();
};
