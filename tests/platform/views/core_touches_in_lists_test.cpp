#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/motion/animation.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

// A table whose rows hold a button on the left and a strip on the right that scrolls sideways.
struct TouchesInListsTest : testing::Test {
  ScreenDriver phone;
  std::shared_ptr<TableView> table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  std::shared_ptr<TableDataSource> source = std::make_shared<TableDataSource>();
  QStringList presses;

  TouchesInListsTest() {
    source->numberOfRows = [](TableView&, int) { return 100; };
    source->cellForRow = [this](TableView&, IndexPath path) {
      auto cell = std::make_shared<TableViewCell>();
      auto button = std::make_shared<Button>(QRectF(10, 5, 100, 40));
      button->setTitle(QString::number(path.row));
      button->addAction(ControlEvent::kTouchUpInside,
                        [this, path](Control&) { presses << QString::number(path.row); });
      auto strip = std::make_shared<ScrollView>(QRectF(120, 0, 200, 50));
      strip->setContentSize({400, 50});
      cell->contentView()->addSubview(button);
      cell->contentView()->addSubview(strip);
      return cell;
    };
    table->setRowHeight(50);
    table->setDataSource(source);
    phone.show(table);
  }
  ScrollView& strip(int row) {
    return dynamic_cast<ScrollView&>(*table->cellForRow({0, row})->contentView()->subviews().back());
  }
};

TEST_F(TouchesInListsTest, ADragFromAButtonScrollsAndASwipeInARowStaysThere) {
  phone.drag({50, 325}, {52, 200});
  phone.advance(3);
  EXPECT_GT(table->contentOffset().y(), 100);
  EXPECT_TRUE(presses.isEmpty());
  // Slow enough that the button has already gone down.
  phone.press({50, 325});
  phone.advance(0.3);
  phone.move({50, 250});
  phone.release();
  EXPECT_TRUE(presses.isEmpty());

  phone.advance(3);
  table->setContentOffset({0, 0});
  phone.settle();
  phone.drag({300, 125}, {200, 135});
  phone.advance(3);
  EXPECT_GT(strip(2).contentOffset().x(), 50);
  EXPECT_EQ(table->contentOffset().y(), 0);
}

TEST_F(TouchesInListsTest, ATapReachesWhatIsShownAfterScrollZoomAndAnimation) {
  table->setContentOffset({0, 1010});
  phone.tap({50, 15});
  EXPECT_EQ(std::exchange(presses, {}), QStringList("20"));
  table->setTransform(QTransform::fromScale(0.5, 0.5));  // around the middle of the screen
  phone.tap({80 + 25, 142 + 32});
  EXPECT_EQ(std::exchange(presses, {}), QStringList("21"));
  animate({0.3}, [this] { table->setTransform({}); });
  phone.advance(0.4);
  phone.tapText("25");
  EXPECT_EQ(std::exchange(presses, {}), QStringList("25"));
}

}  // namespace
