#include "utilities/theme.h"

#include "platform/base/pictures.h"
#include "platform/base/user_defaults.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/tree/color.h"
#include "support/contrast.h"
#include "support/screen_driver.h"
#include "utilities/data_util.h"
#include "utilities/images.h"

#include <gtest/gtest.h>

TEST(Theme, GivesPicturesInTheColourOfTheSkin) {
  UserDefaults& defaults = UserDefaults::standard();
  const auto shown = [](const Image& image) { return image.toQImage(2); };
  EXPECT_EQ(themeFolder(), "blue122");
  const QImage blue = shown(themeImage("choose_2"));
  ASSERT_FALSE(blue.isNull());
  defaults.set(kSkinSetting, "green");
  EXPECT_EQ(themeFolder(), "green122");
  EXPECT_NE(shown(themeImage("choose_2.png")), blue);
  EXPECT_EQ(shown(themeImage("blue122/choose_2")), blue);
  EXPECT_TRUE(themeImage("no such picture").isNull());
  defaults.set(kSkinSetting, "black");
  EXPECT_EQ(shown(themeImage("choose_2")), blue);
  defaults.remove(kSkinSetting);
}

TEST(Theme, ChangesColoursWithItsIndex) {
  const struct {
    QColor notice, barTop;
  } expected[] = {{{70, 170, 236}, {70, 170, 236}},
                  {{40, 209, 40}, {25, 151, 24}},
                  {{241, 66, 66}, {225, 37, 37}},
                  {{199, 71, 207}, {179, 61, 186}},
                  {{70, 170, 236}, {70, 170, 236}}};
  for (int index = 0; index < 5; ++index) {
    ThemeManager::setThemeColor(index);
    EXPECT_EQ(ThemeManager::themeStatusbarNoticeBackgroundColor(), expected[index].notice);
    const QImage bar = ThemeManager::navigationBarImage().toQImage(2);
    EXPECT_EQ(bar.size(), QSize(640, 128));
    EXPECT_NEAR(bar.pixelColor(300, 0).green(), expected[index].barTop.green(), 1);
  }
  ThemeManager::setThemeColor(ThemeManager::kBlue);
}

// The colour of a picture's lines, from its most opaque point.
QColor inkOf(const char* picture) {
  const QImage image = themeImage(picture).toQImage(8);
  QColor ink = Qt::transparent;
  for (int y = 0; y < image.height(); ++y) {
    for (int x = 0; x < image.width(); ++x) {
      if (const QColor each = image.pixelColor(x, y); each.alpha() > ink.alpha()) ink = each;
    }
  }
  return ink;
}

// The blue bar and the light colours of the buttons are lighter: they are what people know the program by.
TEST(Theme, IsReadableInEverySkin) {
  constexpr double kSmall = 4.5, kLarge = 3;
  const QColor page(239, 239, 244);
  for (int skin = ThemeManager::kBlue; skin <= ThemeManager::kPurple; ++skin) {
    ThemeManager::setThemeColor(skin);
    ThemeManager::setTheme();
    const BarLook tabs = TabBar::defaultLook().look();
    const QImage bar = ThemeManager::navigationBarImage().toQImage(2);
    const auto bubble = [](bool isRight) { return ThemeManager::themeBubbleColorWithRight(isRight, false); };
    const struct {
      const char* what;
      QColor text, ground;
      double least;
    } table[] = {
        {"text in the own bubble", palette::text(), bubble(true), kSmall},
        {"text in another bubble", palette::text(), bubble(false), kSmall},
        {"second text of a row", palette::secondaryText(), Qt::white, kSmall},
        {"text below the rows", palette::secondaryText(), page, kSmall},
        {"text in the skin's colour", ThemeManager::themeTextColor(), Qt::white, kSmall},
        {"name of a tab", tabs.titleColor, tabs.background, kSmall},
        {"name of the chosen tab", tabs.tint, tabs.background, kLarge},
        {"placeholder", palette::placeholder(), Qt::white, kLarge},
        {"what can be pressed", palette::tint(), Qt::white, kLarge},
        {"title of the bar", Qt::white, skin ? bar.pixelColor(0, bar.height() - 1) : QColor(Qt::black),
         kLarge},
        {"empty mark of a choice", inkOf("check_no"), Qt::white, kLarge},
        {"picture of a tab", inkOf("bottombar-btn-1"), tabs.background, kLarge},
    };
    for (const auto& each : table)
      EXPECT_GE(contrast(each.text, each.ground), each.least) << each.what << " in skin " << skin;
  }
  ThemeManager::setThemeColor(ThemeManager::kBlue);
  ThemeManager::setTheme();
}

TEST(Theme, RecoloursTheBarsOnTheScreenAndThoseThatComeBack) {
  ScreenDriver driver;
  auto root = std::make_shared<ViewController>();
  root->setTitle("会话");
  auto top = std::make_shared<ViewController>();
  top->setTitle("设置");
  auto save = std::make_shared<BarButtonItem>("保存", nullptr);
  top->navigationItem()->setRightItem(save);
  auto navigation = NavigationController::withRoot(root);
  auto tabs = std::make_shared<TabBarController>();
  tabs->setViewControllers({navigation, std::make_shared<ViewController>()});
  navigation->tabBarItem()->setTitle("消息");
  tabs->viewControllers()[1]->tabBarItem()->setTitle("联系人");
  driver.show(tabs);
  navigation->pushViewController(top, false);
  auto own = std::make_shared<NavigationBar>(QRectF(0, 300, 320, 44));
  BarLook dark;
  dark.background = ThemeManager::themeToolbarBlackColor();
  own->setLook(dark);
  auto item = std::make_shared<NavigationItem>();
  auto back = std::make_shared<BarButtonItem>("返回", nullptr);
  appendBackItemStyleWhite(*back, true);
  item->setLeftItem(back);
  own->showItem(item, nullptr);
  driver.window->addSubview(own);

  const std::pair<int, QColor> skins[] = {{1, {31, 163, 31}}, {3, {191, 78, 198}}, {0, {79, 182, 238}}};
  for (const auto& [index, lowerEdge] : skins) {
    if (index == 0) tabs->setSelectedIndex(1);  // the navigation bar is away while the skin changes
    ThemeManager::setThemeColor(index);
    ThemeManager::setTheme();
    if (index == 0) tabs->setSelectedIndex(0);
    driver.settle();
    EXPECT_LT(std::abs(driver.pixel({160, 63}).green() - lowerEdge.green()), 4) << index;
    EXPECT_EQ(driver.pixel({160, 560}), QColor(246, 246, 248));
    EXPECT_EQ(driver.pixel({160, 320}), dark.background);
    driver.keepPicture("theme_" + QString::number(index));
  }
}

// Every screen asks for these by name, so one that is missing shows as a gap somewhere.
TEST(Theme, HasThePicturesOfEverySkin) {
  QStringList names{
      "About_logo",        "check_selected",   "check_no",   "check_no_no",        "choose_2",
      "Expression",        "face-del",         "face-del-a", "List_selected",      "phiz_bg",
      "phiz_bg2",          "phiz_page1",       "phiz_page2", "record_Tel",         "record_Video",
      "search_btn",        "status_online",    "Tab_y",      "bottombar-btn-c3a2", "colleague_icon_1a",
      "colleague_icon_1c", "colleague_icon_2a"};
  for (int i : {1, 2, 4, 5, 6, 7, 8}) names += QString("bottombar-btn-%1a").arg(i);
  for (int i = 1; i <= 8; ++i) names += QString("bottombar-btn-c%1a").arg(i);
  for (int i = 1; i <= 5; ++i)
    names << QString("bottombar_record_%1a").arg(i) << QString("dialog_btn_%1a").arg(i);
  for (int i = 1; i <= 4; ++i) names += QString("dialog_btn_m_%1a").arg(i);
  for (int i = 1; i <= 6; ++i) names += QString("scrawl_btn%1a").arg(i);
  for (const QString& name : names) EXPECT_FALSE(themeImage(name).isNull()) << qPrintable(name);
  for (const char* skin : {"blue", "green", "pink", "purple"}) {
    EXPECT_FALSE(pictures::animationPath(QString(skin) + "122/dialogue_voice_L@2x.gif").isEmpty()) << skin;
  }
}

TEST(FileIcons, FollowKindAndExtension) {
  struct Case {
    const char* extension;
    int kind;
    const char* icon;
  };
  for (const Case& c : {Case{"DOCX", 0, "03"},
                        {"PDF", 0, "01"},
                        {"DPS", 0, "12"},
                        {"", 0, "00"},
                        {"PDF", 1, "13"},
                        {"", 2, "14"},
                        {"", 3, "15"},
                        {"RAR", 4, "05"},
                        {"PDF", 4, "00"}}) {
    const Image icon = DataUtil::getUIImageWithExtenstion(c.extension, c.kind);
    EXPECT_FALSE(icon.isNull()) << c.icon;
    EXPECT_EQ(icon.toQImage(2), images::pngImageNamed(QString("blue122/File_icon_") + c.icon).toQImage(2))
        << c.extension;
  }
  EXPECT_TRUE(DataUtil::getUIImageWithExtenstion("PDF", 5).isNull());
}

TEST(DrawnImages, HaveTheToldShape) {
  const QImage balloon =
      images::imageWithRectSize({100.5, 40}, {20, 10}, 40, Qt::white, Qt::red, 2).toQImage(2);
  EXPECT_EQ(balloon.size(), QSize(200, 100));
  EXPECT_EQ(balloon.pixelColor(100, 40), QColor(Qt::white));
  EXPECT_EQ(balloon.pixelColor(100, 88), QColor(Qt::white));
  EXPECT_EQ(balloon.pixelColor(100, 1), QColor(Qt::red));
  EXPECT_EQ(balloon.pixelColor(20, 90).alpha(), 0);
  const QImage rounded = images::imageWithColor(Qt::blue, 5, {20, 10}).toQImage(2);
  EXPECT_EQ(rounded.pixelColor(0, 0).alpha(), 0);
  EXPECT_EQ(rounded.pixelColor(20, 10), QColor(Qt::blue));
}
