#include "ui_kit/navigation/sb_navigation_controller.h"

#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/lists/array_data_source.h"
#include "ui_kit/swipe/rj_cell_scroll_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"

#include <gtest/gtest.h>

namespace {

const QColor kColors[] = {Qt::red, Qt::green, Qt::blue, Qt::yellow};

// Plain screens, told apart by their colour.
class Page final : public ViewController, public pSBNavigationControllerDelegate {
 public:
  explicit Page(int number) : color(kColors[number]) { setTitle(QString::number(number)); }

  void viewDidLoad() override { view()->setBackgroundColor(color); }
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) override { return mayGo; }
  bool sbNavShouldPanWithTouch(SBNavigationController&, const Touch&) override { return mayPan; }
  void sbNavEndSearch() override { ++searchesEnded; }

  QColor color;
  bool mayGo = true, mayPan = true;
  int searchesEnded = 0;
};

class SwipeBack : public testing::Test {
 protected:
  SwipeBack() {
    for (int i = 0; i < 4; ++i) pages.push_back(std::make_shared<Page>(i));
    navigation = SBNavigationController::withRoot(pages[0]);
    driver.show(navigation);
  }

  void push(int page) {
    navigation->pushViewController(pages[size_t(page)], true);
    driver.advance(0.5);
  }
  // Holds the finger there and tells what is seen on the left, where the screen has moved away.
  QColor colorBelow() {
    driver.press({10, 300});
    driver.move({60, 300});
    driver.move({210, 300});
    driver.settle();
    const QColor seen = driver.pixel({100, 300});
    driver.move({12, 300});
    driver.release();
    driver.advance(0.5);
    // It is darkened.
    for (const QColor& color : kColors) {
      if (qAbs(seen.hue() - color.hue()) < 5) return color;
    }
    return seen;
  }
  void expectAtHome(int top) {
    EXPECT_EQ(navigation->topViewController(), pages[size_t(top)]);
    EXPECT_EQ(navigation->view()->frame().x(), 0);
    EXPECT_EQ(driver.pixel({2, 300}), kColors[top]);
    EXPECT_EQ(driver.pixel({300, 300}), kColors[top]);
  }

  ScreenDriver driver;
  std::vector<std::shared_ptr<Page>> pages;
  std::shared_ptr<SBNavigationController> navigation;
};

TEST_F(SwipeBack, FollowsTheFingerAndGoesBackPastFiftyPoints) {
  push(1);
  driver.press({10, 300});
  driver.move({40, 300});
  driver.move({110, 300});
  EXPECT_EQ(navigation->view()->frame().x(), 100);
  driver.settle();
  driver.keepPicture("swipe_back");
  driver.move({60, 300});
  driver.release();
  driver.advance(0.5);
  expectAtHome(1);

  driver.drag({10, 300}, {60.5, 300}, 0.02);  // as fast as it gets
  driver.advance(0.5);
  expectAtHome(0);
  driver.drag({10, 300}, {300, 300});
  driver.advance(0.5);
  expectAtHome(0);
}

TEST_F(SwipeBack, ShowsThePreviousScreenBelowAfterEveryChangeOfTheStack) {
  push(1);
  push(2);
  push(3);
  EXPECT_EQ(colorBelow(), kColors[2]);
  navigation->leftBarButtomItemPop();
  driver.advance(0.5);
  EXPECT_EQ(colorBelow(), kColors[1]);
  push(3);
  navigation->setViewControllers({pages[0], pages[2], pages[1], pages[3]}, false);
  driver.advance(0.5);
  EXPECT_EQ(navigation->viewControllers().size(), 4U);
  EXPECT_EQ(colorBelow(), kColors[1]);
  navigation->popToViewController(pages[1], true);
  driver.advance(0.5);
  EXPECT_EQ(colorBelow(), kColors[2]);
  pages[0]->view()->setBackgroundColor(kColors[3]);
  pages[2]->view()->setBackgroundColor(kColors[3]);
  navigation->reCapture();
  EXPECT_EQ(colorBelow(), kColors[3]) << "taken anew";
  navigation->popToRootViewControllerAnimated(false);
  EXPECT_TRUE(navigation->screenShotsList().empty());
}

TEST_F(SwipeBack, StackAndScreenStayTogetherWhateverHappensMeanwhile) {
  push(1);
  push(2);
  // The screen is closed by the program while the finger drags it.
  driver.press({10, 300});
  driver.move({60, 300});
  driver.move({200, 300});
  navigation->popViewControllerAnimated(false);
  driver.move({250, 300});
  driver.release();
  driver.advance(0.5);
  expectAtHome(1);
  // Something opens while the screen slides away.
  driver.drag({10, 300}, {200, 300}, 0.05);
  navigation->pushViewController(pages[3], false);
  driver.advance(0.5);
  expectAtHome(3);
  EXPECT_EQ(colorBelow(), kColors[1]);
  // The next drag doesn't wait for the last one to settle.
  driver.drag({10, 300}, {55, 300}, 0.05);
  driver.drag({10, 300}, {200, 300}, 0.05);
  driver.advance(0.5);
  expectAtHome(1);
}

TEST_F(SwipeBack, ScreensButtonsAndSwitchesKeepIt) {
  push(1);
  const auto drag = [&] {
    driver.drag({10, 300}, {200, 300});
    driver.advance(0.5);
  };
  pages[1]->mayPan = false;
  drag();
  expectAtHome(1);
  pages[1]->mayPan = true;
  navigation->resetCanDragBack(false);
  drag();
  expectAtHome(1);
  navigation->resetCanDragBack(true);
  pages[1]->mayGo = false;
  drag();
  expectAtHome(1);
  EXPECT_EQ(navigation->screenShotsList().size(), 1U);
  pages[1]->mayGo = true;
  const auto button = std::make_shared<Button>(QRectF(0, 200, 100, 100));
  pages[1]->view()->addSubview(button);
  drag();
  expectAtHome(1);
  button->removeFromSuperview();
  drag();
  expectAtHome(0);
}

TEST_F(SwipeBack, RowsThatUncoverButtonsAndTheWayBackShareTheFinger) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 500));
  const auto swipes = std::make_shared<RJTableViewCellDelegate>();
  const auto rows = ArrayDataSource<int>::withItems({0, 1, 2}, [&](TableView& list, int, IndexPath) {
    auto cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", list);
    cell->delegate = swipes;
    return cell;
  });
  table->setDataSource(rows->tableSource());
  pages[1]->view()->addSubview(table);
  push(1);
  const auto drag = [&](double from, double to) {
    driver.press({from, 90});
    for (int i = 1; i <= 10; ++i) {  // by hand, never quite level
      driver.advance(0.02);
      driver.move({from + (to - from) * i / 10, 90.0 + i % 3});
    }
    driver.advance(0.1);
    driver.release();
    driver.advance(0.6);
  };
  const auto cell = std::static_pointer_cast<SwipeTableCell>(table->cellForRow({0, 0}));
  drag(200, 120);
  EXPECT_EQ(cell->cellScrollView()->contentOffset().x(), 66);
  drag(100, 200);
  EXPECT_EQ(cell->cellScrollView()->contentOffset().x(), 0);
  EXPECT_EQ(navigation->topViewController(), pages[1]) << "the row has closed, no more";
  drag(100, 200);
  EXPECT_EQ(navigation->topViewController(), pages[0]);
}

TEST_F(SwipeBack, DropsTheSecondPushOfAnImpatientFinger) {
  pages[1]->setTitle({});
  navigation->pushViewController(pages[1], true);
  navigation->pushViewController(pages[2], true);
  driver.advance(0.5);
  expectAtHome(1);
  EXPECT_EQ(pages[0]->navigationItem()->backItem()->title(), "0");
  navigation->pushViewController(pages[2], true);
  EXPECT_EQ(pages[1]->navigationItem()->backItem()->title(), "返回");
  navigation->popViewControllerAnimated(true);  // before it has arrived
  navigation->pushViewController(pages[3], true);
  driver.advance(0.5);
  expectAtHome(3);
  EXPECT_EQ(navigation->viewControllers().size(), 3U);
  EXPECT_EQ(pages[1]->searchesEnded, 2);
}

TEST_F(SwipeBack, ADoubleClickOnTheBackButtonGoesBackOnce) {
  push(1);
  push(2);
  driver.doubleTap({20, 42});
  driver.advance(0.5);
  expectAtHome(1);
}

TEST_F(SwipeBack, EndsWhenAScreenIsPresented) {
  push(1);
  driver.press({10, 300});
  driver.move({60, 300});
  driver.move({210, 300});
  navigation->presentViewController(pages[2], true);
  driver.advance(0.5);
  EXPECT_EQ(driver.pixel({2, 300}), kColors[2]);
  driver.release();
  pages[2]->dismissViewControllerAnimated(true);
  driver.advance(1);
  expectAtHome(1);
}

// A clicked notice opens its chat whatever is being asked just then.
TEST_F(SwipeBack, WhatASheetAsksIsCancelledWhenAnotherScreenComes) {
  const auto answers = std::make_shared<ActionSheetDelegate>();
  QList<int> chosen;
  answers->clickedButton = [&](RightAngleActionSheet&, int index) { chosen << index; };
  const auto sheet = RightAngleActionSheet::withTitle({}, answers, "no", "delete");
  sheet->show();
  driver.advance(0.5);
  push(1);
  EXPECT_EQ(chosen, QList<int>{1});
  EXPECT_FALSE(sheet->isVisible());
  expectAtHome(1);
}

TEST_F(SwipeBack, TheSharedStackBeginsEmptyAndTakesNoPictureForItsRoot) {
  const auto shared = SBNavigationController::shareInstance();
  shared->pushViewController(pages[1], false);
  EXPECT_EQ(SBNavigationController::shareInstance()->viewControllers().size(), 1U);
  EXPECT_TRUE(shared->screenShotsList().empty());
  shared->setViewControllers({}, false);
}

}  // namespace
