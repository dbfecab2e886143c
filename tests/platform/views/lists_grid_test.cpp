#include "platform/views/controls/button.h"
#include "platform/views/controls/key_focus.h"
#include "platform/views/lists/grid_view.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

class Tile : public GridCell {
 public:
  Tile() : GridCell("tile") {}
  QString text;
};

struct Pictures : std::enable_shared_from_this<Pictures> {
  QStringList items;
  GridDataSource source;
  GridDelegate delegate;
  std::shared_ptr<GridView> grid;
  int cellsMade = 0;
  std::vector<int> chosen;

  static std::shared_ptr<Pictures> make(int count, const QRectF& frame, Qt::Orientation scrolling) {
    auto pictures = std::make_shared<Pictures>();
    for (int i = 0; i < count; ++i) pictures->items << QString::number(i);
    Pictures* const self = pictures.get();
    pictures->grid = std::make_shared<GridView>(frame, scrolling);
    self->source.numberOfItems = [self](GridView&) { return int(self->items.size()); };
    self->source.cellForItem = [self](GridView& grid, int item) {
      auto cell = grid.dequeue<Tile>("tile");
      if (!cell) {
        cell = std::make_shared<Tile>();
        ++self->cellsMade;
      }
      cell->text = self->items[item];
      return cell;
    };
    self->delegate.didSelectItem = [self](GridView&, int item) { self->chosen.push_back(item); };
    self->grid->setDataSource(delegateOf(self, &Pictures::source));
    self->grid->setDelegate(delegateOf(self, &Pictures::delegate));
    return pictures;
  }

  QStringList shown() const {
    QStringList texts;
    for (int item : grid->visibleItems()) {
      texts << std::static_pointer_cast<Tile>(grid->cellForItem(item))->text;
    }
    return texts;
  }
};

TEST(GridView, FillsRowsOfFourAndReusesItsCells) {
  ScreenDriver driver;
  const auto album = Pictures::make(1001, {0, 0, 320, 500}, Qt::Vertical);
  album->grid->setItemSize({(320 - 12) * 0.25, 77});
  album->grid->setItemSpacing(4);
  album->grid->setLineSpacing(4);
  driver.show(album->grid);
  EXPECT_EQ(album->grid->rectForItem(5), QRectF(81, 81, 77, 77));
  EXPECT_EQ(album->grid->contentSize(), QSizeF(320, 251 * 81 - 4));
  for (int i = 0; i < 10; ++i) {
    driver.drag({100, 450}, {100, 20}, 0.05);
    driver.advance(0.3);
  }
  EXPECT_LE(album->cellsMade, 40);
  album->grid->scrollToItem(1000, ScrollPosition::kBottom, false);
  EXPECT_EQ(album->shown().last(), "1000");
  album->grid->scrollToItem(2000, ScrollPosition::kTop, false);
  EXPECT_EQ(album->shown().last(), "1000") << "there is no such item";
  driver.settle();
  driver.tap({40, 480});
  EXPECT_EQ(album->chosen, std::vector<int>{1000});
}

TEST(GridView, ArrowsLeadFromWhatAnItemHoldsToTheItemsAround) {
  ScreenDriver driver;
  const auto album = Pictures::make(9, {0, 100, 320, 400}, Qt::Vertical);
  album->grid->setItemSize({80, 80});
  album->grid->setItemSpacing(0);
  driver.show(album->grid);
  const auto mark = std::make_shared<Button>(QRectF(50, 0, 30, 30));
  album->grid->cellForItem(5)->addSubview(mark);
  const std::pair<int, int> ways[] = {{Qt::Key_Right, 6}, {Qt::Key_Left, 4}, {Qt::Key_Up, 1}};
  for (const auto& [arrow, meant] : ways) {
    album->chosen.clear();
    driver.key(Qt::Key_Home);
    for (const int key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Tab}) driver.key(key);
    EXPECT_EQ(WindowStack::shared().keyFocus().ring()->view, mark.get());
    driver.key(arrow);
    driver.key(Qt::Key_Return);
    EXPECT_EQ(album->chosen, std::vector<int>{meant});
  }
  album->chosen.clear();
  album->grid->cellForItem(0)->addSubview(std::make_shared<Button>(QRectF(50, 0, 30, 30)));
  for (const int key : {Qt::Key_Home, Qt::Key_Up, Qt::Key_Return}) driver.key(key);
  EXPECT_EQ(album->chosen, std::vector<int>{0}) << "what an item holds is not above it";
  album->chosen.clear();
  driver.key(Qt::Key_End);
  album->items.removeLast();
  album->grid->reloadData();
  driver.settle();
  driver.key(Qt::Key_Return);
  EXPECT_EQ(album->chosen, std::vector<int>{7}) << "the last one has gone, so the one before it is at hand";
}

TEST(GridView, AStripGrowsShrinksAndPages) {
  ScreenDriver driver;
  const auto strip = Pictures::make(10, {0, 0, 200, 49}, Qt::Horizontal);
  strip->grid->setItemSize({35, 35});
  strip->grid->setLineSpacing(5);
  strip->grid->setItemInset({5, 8, 5, 5});
  driver.show(strip->grid);
  EXPECT_EQ(strip->grid->rectForItem(1), QRectF(45, 8, 35, 35));
  EXPECT_EQ(strip->shown(), (QStringList{"0", "1", "2", "3", "4"}));

  strip->items << "new";
  strip->grid->insertItems({10});
  strip->grid->scrollToItem(10, ScrollPosition::kBottom, true);
  driver.advance(1);
  EXPECT_EQ(strip->shown().last(), "new");
  EXPECT_EQ(strip->grid->contentOffset().x(), 440 - 200);

  strip->items.removeAt(8);
  strip->grid->deleteItems({8});
  strip->items.move(0, 9);
  strip->grid->moveItem(0, 9);
  driver.advance(1);
  EXPECT_EQ(strip->shown(), (QStringList{"6", "7", "9", "new", "0"}));
  for (int item : strip->grid->visibleItems()) {
    EXPECT_EQ(strip->grid->cellForItem(item)->frame(), strip->grid->rectForItem(item));
    EXPECT_EQ(strip->grid->cellForItem(item)->alpha(), 1);
  }

  const auto pager = Pictures::make(3, {0, 0, 320, 568}, Qt::Horizontal);
  pager->grid->setItemSize({320, 568});
  pager->grid->setLineSpacing(0);
  pager->grid->setPagingEnabled(true);
  driver.show(pager->grid);
  driver.drag({300, 100}, {100, 100}, 0.1);
  driver.advance(1);
  EXPECT_EQ(pager->shown(), QStringList{"1"});
  for (int notch = 0; notch < 3; ++notch) driver.wheel({100, 100}, {0, -60});
  driver.advance(1);
  EXPECT_EQ(pager->shown(), QStringList{"2"}) << "a turn of the wheel is one page";
}

}  // namespace
