#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/text/label.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

// Its content lies in a view that can be moved aside.
class Aside final : public TableViewCell {
 public:
  Aside() {
    addSubview(holder);
    textLabel()->setText("row");
    setAccessoryType(CellAccessory::kCheckmark);
    setContentHolder(holder);
    setAccessoryView(std::make_shared<View>(QRectF(0, 0, 20, 20)));
  }
  void layoutSubviews() override {
    holder->setFrame(bounds());
    TableViewCell::layoutSubviews();
  }
  std::shared_ptr<View> holder = std::make_shared<View>();
};

class Rows final : public TableViewController {
 public:
  Rows() : TableViewController(TableStyle::kGrouped) {
    source_.numberOfRows = [](TableView&, int) { return 2; };
    source_.cellForRow = [](TableView&, IndexPath) { return std::make_shared<Aside>(); };
    events_.didSelectRow = [this](TableView&, IndexPath path) { chosen = path.row; };
  }
  int chosen = -1;
};

TEST(TableScreen, AnswersItsTableAndForgetsTheChoiceWhenItComesBack) {
  ScreenDriver driver;
  const auto screen = std::make_shared<Rows>();
  driver.show(screen);
  EXPECT_EQ(screen->tableView()->style(), TableStyle::kGrouped);
  const auto cell = std::static_pointer_cast<Aside>(screen->tableView()->cellForRow({0, 1}));
  EXPECT_TRUE(cell->contentView()->isDescendantOf(cell->holder.get()));
  EXPECT_EQ(cell->accessoryView()->superview(), cell->holder.get());
  EXPECT_EQ(cell->accessoryView()->frame().right(), cell->width() - 15);
  driver.tapView(*cell);
  EXPECT_EQ(screen->chosen, 1);
  const auto other = std::make_shared<ViewController>();
  screen->presentViewController(other, false);
  driver.settle();
  EXPECT_TRUE(screen->tableView()->indexPathForSelectedRow());
  screen->dismissViewControllerAnimated(false);
  driver.settle();
  EXPECT_FALSE(screen->tableView()->indexPathForSelectedRow());
}

}  // namespace
