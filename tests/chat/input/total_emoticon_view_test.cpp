// The panel of the program's emoticons, as a finger meets it.
#include "chat/input/emoticons/total_emoticon_view.h"
#include "chat/input/emoticons/high_light_view.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controls/button.h"
#include "support/screen_driver.h"
#include "utilities/emoticon_manager.h"
#include "utilities/theme.h"

#include <gtest/gtest.h>

namespace {

class EmoticonPanel : public testing::Test {
 protected:
  EmoticonPanel() {
    answers->didTouchEmotionListView = [this](const QString& token) { told += token; };
    answers->emoticonViewDeleteButtonPressed = [this] { told += "delete"; };
    answers->emoticonViewSendButtonPressed = [this] { told += "send"; };
    panel->setFrame({0, kTop, 320, TotalEmoticonView::kHeight});
    panel->systemView()->setDelegate(answers);
    driver.show(panel);
  }
  ~EmoticonPanel() override { TotalEmoticonView::clear(); }

  // The middle of a cell of the page that is shown.
  static QPointF cell(int column, int row) { return {320.0 / 6 * (column + 0.5), kTop + 48 * row + 24.0}; }
  QString token(int index) const { return EmoticonManager::shareManager().panelTokens().value(index); }
  double bubble() const { return panel->systemView()->highLightView()->alpha(); }
  void turnPage() {
    driver.drag(cell(4, 1), cell(1, 1));
    driver.advance(1);
  }

  static constexpr double kTop = 300;
  ScreenDriver driver;
  std::shared_ptr<TotalEmoticonView> panel = TotalEmoticonView::sharedView();
  std::shared_ptr<EmotionListViewDelegate> answers = std::make_shared<EmotionListViewDelegate>();
  QStringList told;
};

TEST_F(EmoticonPanel, GivesTheEmoticonOnWhichTheFingerIsLifted) {
  driver.tap(cell(1, 0));
  driver.press(cell(0, 0));
  driver.advance(0.2);
  EXPECT_EQ(bubble(), 1);
  driver.keepPicture("emoticon_pressed");
  driver.move(cell(3, 1));
  driver.advance(0.1);
  EXPECT_DOUBLE_EQ(panel->systemView()->highLightView()->center().x(), cell(3, 1).x());
  driver.release();
  EXPECT_EQ(bubble(), 0);
  EXPECT_EQ(told, QStringList({token(1), token(9)}));
}

TEST_F(EmoticonPanel, EachPageEndsWithADeleteKeyAndTheLastHasEmptyCells) {
  const int pages = panel->systemView()->getPage();
  EXPECT_EQ(pages, (EmoticonManager::shareManager().panelTokens().size() + 16) / 17);
  EXPECT_EQ(panel->systemView()->getRow(), (EmoticonManager::shareManager().panelTokens().size() + 5) / 6);
  for (int page = 1; page <= pages; ++page) {
    EXPECT_EQ(panel->systemView()->pageNumber(), page);
    driver.tap(cell(0, 0));
    driver.tap(cell(5, 2));
    EXPECT_EQ(told, QStringList({token((page - 1) * 17), "delete"}));
    told.clear();
    if (page < pages) turnPage();
  }
  driver.keepPicture("emoticon_last_page");
  // Sliding off the last one ends the press.
  const int last = (EmoticonManager::shareManager().panelTokens().size() - 1) % 17;
  ASSERT_LT(last, 16);
  driver.press(cell(last % 6, last / 6));
  driver.advance(0.2);
  EXPECT_EQ(bubble(), 1);
  driver.move(cell(4, 2));
  EXPECT_EQ(bubble(), 0);
  driver.move(cell(0, 0));
  driver.release();
  EXPECT_TRUE(told.isEmpty());
}

TEST_F(EmoticonPanel, TheSendKeyReachesTheScreenAndTheGridComesBackFromAnother) {
  driver.tapView(*panel->sendButton());
  answers->emoticonViewSendButtonPressed = nullptr;
  driver.tapView(*panel->sendButton());
  EXPECT_EQ(told, QStringList("send"));

  const auto other = std::make_shared<View>(QRectF(0, 0, 320, 200));
  other->addSubview(panel->systemView());
  panel->systemView()->setFrame({0, 20, 320, 162.5});
  panel->checkAndRelayout();
  EXPECT_EQ(panel->systemView()->superview(), panel.get());
  EXPECT_EQ(panel->systemView()->frame().topLeft(), QPointF());
}

TEST_F(EmoticonPanel, FollowsTheSkin) {
  int index = 0;
  for (const char* skin : {"blue", "green", "pink", "purple"}) {
    UserDefaults::standard().set(kSkinSetting, QString(skin));
    ThemeManager::setThemeColor(index++);
    postNotification(kChangeBackgroundSuiteNotification);
    driver.settle();
    EXPECT_EQ(driver.pixel({4, kTop + 210}), ThemeManager::themeColor_light()) << skin;
    EXPECT_EQ(driver.pixel({4, kTop + 4}), ThemeManager::themeColor_light()) << skin;
    driver.keepPicture(QString("emoticons_") + skin);
  }
  UserDefaults::standard().remove(kSkinSetting);
  ThemeManager::setThemeColor(0);
}

TEST_F(EmoticonPanel, APressEndsWithoutAChoiceWhenThePanelIsTakenAway) {
  driver.press(cell(0, 0));
  driver.advance(0.2);
  panel->removeFromSuperview();
  driver.release();
  EXPECT_EQ(bubble(), 0);
  driver.show(panel);
  turnPage();
  driver.tap(cell(0, 0));
  EXPECT_EQ(told, QStringList(token(17)));
}

}  // namespace
