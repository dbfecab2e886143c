// Rows, refresh strips, badge and pages.
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/page_dots.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/cells/custom_cell.h"
#include "ui_kit/cells/right_angle_group_cell.h"
#include "ui_kit/controls/qxr_search_bar.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/controls/underline_button.h"
#include "ui_kit/controls/underlined_button.h"
#include "ui_kit/lists/array_data_source.h"
#include "ui_kit/lists/dictory_data_source.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/pager_view_controller.h"
#include "ui_kit/refresh/load_more_table_view_controller.h"
#include "ui_kit/refresh/pull_refresh_table_view_controller.h"
#include "ui_kit/refresh/pull_up_refresh_table_footer_view.h"
#include "ui_kit/refresh/slime_view.h"
#include "ui_kit/refresh/uva_refresh_table_header_view.h"
#include "ui_kit/status/badge_label.h"
#include "ui_kit/status/dragable_badge_view.h"
#include "ui_kit/swipe/rj_cell_scroll_view.h"
#include "ui_kit/swipe/swipe_table_cell.h"
#include "ui_kit/swipe/ui_scroll_view_gesture_recognizer_delegate.h"

#include <gtest/gtest.h>

namespace {

class ListPieces : public testing::Test {
 protected:
  QStringList log;  // outlives the screens
  ScreenDriver driver;
};

std::shared_ptr<ArrayDataSource<QString>> texts(int count) {
  QStringList items;
  for (int i = 0; i < count; ++i) items << QString::number(i);
  return ArrayDataSource<QString>::withItems(items, [](TableView& table, const QString& text, IndexPath) {
    auto cell = table.dequeueReusableCell("text");
    if (!cell) cell = std::make_shared<CustomCell>(CellStyle::kDefault, "text");
    cell->textLabel()->setText(text);
    return cell;
  });
}

TEST_F(ListPieces, OneRowGoesWithoutItsLineAndAButtonGrowsAroundItsMiddle) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 200));
  const auto source = ArrayDataSource<int>::withItems({0, 1, 2}, [](TableView&, int row, IndexPath) {
    const auto cell = std::make_shared<CellCanHideSeperator>(CellStyle::kDefault);
    cell->setSeperatorHidden(row == 1);
    return cell;
  });
  table->setRowHeight(40);
  table->setDataSource(source->tableSource());
  driver.show(table);
  driver.settle();
  const QImage picture = driver.picture(2);
  EXPECT_NE(picture.pixelColor(300, 79), QColor(Qt::white));
  EXPECT_EQ(picture.pixelColor(300, 159), QColor(Qt::white));

  Button button;
  button.setFrame({100, 50, 20, 10});
  AlertViewUtil::resizeTouchableAreaForButton(button, {44, 40});
  EXPECT_EQ(button.frame(), QRectF(88, 35, 44, 40));
}

TEST_F(ListPieces, ADetailClaimsRoomFromItsTitle) {
  struct Case {
    QString title, detail;
    double accessory, least, right, width;
  };
  const QString longTitle = "一个很长的标题会占去后面文字的位置一个很长";
  for (const Case& wanted : {Case{"标题", "细节", 0, 0, 305, 34}, Case{"标题", "细节", 15, 0, 275, 34},
                             Case{longTitle, "一二三四五六七八九十", 0, 100, 305, 100},
                             Case{longTitle, "一二三四", 0, 100, 305, 68}}) {
    RightAngleGroupCell cell(CellStyle::kValue1);
    cell.textLabel()->setText(wanted.title);
    cell.detailTextLabel()->setText(wanted.detail);
    cell.detailLabelMinWidthWhenTruncated = wanted.least;
    if (wanted.accessory > 0)
      cell.setAccessoryView(std::make_shared<View>(QRectF(0, 0, wanted.accessory, 20)));
    cell.setFrame({0, 0, 320, 44});
    cell.layoutIfNeeded();
    const QRectF detail = cell.detailTextLabel()->frame(), title = cell.textLabel()->frame();
    EXPECT_EQ(detail.right(), wanted.right);
    EXPECT_NEAR(detail.width(), wanted.width, 1);
    EXPECT_EQ(title.right(), detail.left() - 5);
    cell.detailTextLabel()->setText(" ");
    cell.setNeedsLayout();
    cell.layoutIfNeeded();
    EXPECT_EQ(cell.textLabel()->frame().right(), wanted.right);
  }
}

TEST_F(ListPieces, LettersLeadToTheirNames) {
  const auto source = DictoryDataSource<int>::withDic({{"+", {1}}, {"A", {2, 3}}, {"{", {4}}},
                                                      {"+", "A", "{"}, [](TableView&, int number, IndexPath) {
                                                        auto cell = std::make_shared<TableViewCell>();
                                                        cell->textLabel()->setText(QString::number(number));
                                                        return cell;
                                                      });
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 100));
  table->setDataSource(source->tableSource());
  driver.show(table);
  const auto answers = source->tableSource().lock();
  const QStringList titles = answers->sectionIndexTitles(*table);
  EXPECT_EQ(titles.size(), 29);
  EXPECT_EQ(titles.mid(0, 3), (QStringList{TableView::kIndexSearch, "+", "A"}));
  const auto lead = [&](const QString& title) {
    return answers->sectionForIndexTitle(*table, title, int(titles.indexOf(title)));
  };
  EXPECT_EQ(lead("#"), 2);
  EXPECT_EQ(lead("+"), 0);
  EXPECT_EQ(lead("B"), std::nullopt);
  table->setContentOffset({0, 60});
  EXPECT_EQ(lead(TableView::kIndexSearch), std::nullopt);
  EXPECT_EQ(table->contentOffset().y(), 0);
  EXPECT_EQ(source->itemAtIndexPath({1, 1}), 3);
  EXPECT_EQ(source->itemAtIndexPath({5, 0}), std::nullopt);
}

TEST_F(ListPieces, ARowThatHasGoneLoadsTheTableAnewOnce) {
  const auto source = texts(8);
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 500));
  table->setDataSource(source->tableSource());
  table->numberOfSections();  // it has counted eight
  source->setItems({"a", "b"});
  driver.show(table);
  driver.advance(0.1);
  EXPECT_EQ(table->numberOfRows(0), 2);
  EXPECT_EQ(driver.texts(), (QStringList{"a", "b"}));
}

TEST_F(ListPieces, ADragOpensOneRowAndTheNextTouchOnlyClosesIt) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  RJTableViewCellDelegate swipes;
  const auto kept = std::shared_ptr<RJTableViewCellDelegate>(&swipes, [](auto*) {});
  bool mayOpen = true;
  swipes.didTriggerRightUtilityButton = [&](RJTableViewCell&, int i) { log << QString("button %1").arg(i); };
  swipes.canSwipeToState = [&](RJTableViewCell&, RJCellState) { return mayOpen; };
  const auto source = ArrayDataSource<int>::withItems({0, 1, 2, 3, 4}, [&](TableView& table, int, IndexPath) {
    auto cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", table);
    cell->delegate = kept;
    return cell;
  });
  const auto events = std::make_shared<TableDelegate>();
  events->didSelectRow = [&](TableView&, IndexPath path) { log << QString("+%1").arg(path.row); };
  events->didDeselectRow = [&](TableView&, IndexPath path) { log << QString("-%1").arg(path.row); };
  table->setDataSource(source->tableSource());
  table->setDelegate(events);
  driver.show(table);
  const auto offset = [&](int row) {
    return std::static_pointer_cast<SwipeTableCell>(table->cellForRow({0, row}))
        ->cellScrollView()
        ->contentOffset()
        .x();
  };
  const auto swipe = [&](int row, double by, double seconds) {
    driver.drag({200, 22.0 + 44 * row}, {200 + by, 22.0 + 44 * row}, seconds);
    driver.advance(0.6);
  };
  swipe(1, -20, 1);
  EXPECT_EQ(offset(1), 0) << "not half way";
  swipe(1, -40, 1);
  EXPECT_EQ(offset(1), 66);
  swipe(2, -60, 1);
  EXPECT_EQ(offset(1), 0);
  EXPECT_EQ(offset(2), 0) << "it has closed the other one";
  swipe(2, -30, 0.05);
  EXPECT_EQ(offset(2), 66) << "a flick is enough";
  driver.drag({100, 200}, {100, 100});
  driver.advance(0.6);
  EXPECT_EQ(offset(2), 0);
  swipe(2, -60, 1);
  swipe(2, 66, 1);
  driver.tap({100, 22});
  EXPECT_EQ(log, QStringList{"+0"}) << "a row dragged back is closed";
  driver.wheel({200, 66}, {-60, 0});
  driver.advance(1);
  EXPECT_EQ(offset(1), 66) << "two fingers on a touch pad do it too";
  driver.wheel({200, 110}, {-60, 0});
  driver.advance(1);
  EXPECT_EQ(offset(1) + offset(2), 0);
  swipe(4, -60, 1);
  driver.tap({290, 198});
  driver.advance(0.3);
  EXPECT_EQ(log.last(), "button 0");
  driver.tap({100, 22});
  EXPECT_EQ(log.last(), "+0") << "after a button, the next tap does more than close the row";
  mayOpen = false;
  swipe(3, -60, 0.2);
  EXPECT_EQ(offset(3), 0);

  log.clear();
  table->setAllowsMultipleSelectionDuringEditing(true);
  table->setEditing(true, false);
  mayOpen = true;
  swipe(3, -60, 0.2);
  EXPECT_EQ(offset(3), 0);
  driver.tap({200, 22});
  driver.tap({200, 22});
  EXPECT_EQ(log, (QStringList{"+0", "-0"}));
}

TEST_F(ListPieces, ASlowClickChoosesARowAndTheRightButtonDoesNot) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  const auto source = ArrayDataSource<int>::withItems({0, 1, 2}, [](TableView& list, int, IndexPath) {
    return std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", list);
  });
  const auto events = std::make_shared<TableDelegate>();
  events->didSelectRow = [&](TableView&, IndexPath path) { log << QString::number(path.row); };
  table->setDataSource(source->tableSource());
  table->setDelegate(events);
  table->setAllowsMultipleSelectionDuringEditing(true);
  driver.show(table);
  const auto mouse = [&](Touch::Phase phase, const QPointF& point) {
    WindowStack::shared().touch(Touch::kMouse, phase, point, driver.clock.uptime());
    driver.advance(0.7);
  };
  driver.rightClick({200, 66});
  EXPECT_EQ(log, QStringList()) << "what it met would be opened, or sent at once";
  for (const bool isEditing : {false, true}) {
    table->setEditing(isEditing, false);
    mouse(Touch::Phase::kBegan, {200, 66});
    mouse(Touch::Phase::kMoved, {202, 67});
    mouse(Touch::Phase::kEnded, {202, 67});
  }
  EXPECT_EQ(log, (QStringList{"1", "1"}));
}

TEST_F(ListPieces, ARowThatIsWheeledAwayOpenLeavesTheListItsClicks) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  RJTableViewCellDelegate swipes;
  const auto kept = std::shared_ptr<RJTableViewCellDelegate>(&swipes, [](auto*) {});
  const auto source = ArrayDataSource<int>::withItems(
      QList<int>(13, 0), [&](TableView& table, int, IndexPath) -> std::shared_ptr<TableViewCell> {
        if (auto cell = table.dequeueReusableCell("row")) return cell;
        auto cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "row", table);
        cell->delegate = kept;
        return cell;
      });
  const auto events = std::make_shared<TableDelegate>();
  events->didSelectRow = [&](TableView&, IndexPath path) { log << QString::number(path.row); };
  table->setDataSource(source->tableSource());
  table->setDelegate(events);
  table->setContentInset({0, 0, 0, 100});  // no row that comes in below takes over the cell
  driver.show(table);
  driver.drag({200, 22}, {100, 22});
  driver.advance(1);
  ASSERT_TRUE(table->openIndexPath());
  driver.wheel({200, 200}, {0, -60});
  driver.advance(1);
  driver.tap({100, 200});
  EXPECT_EQ(log.size(), 1);
}

TEST_F(ListPieces, KeysUncoverAndPressTheButtonsOfTheirOwnRowAlone) {
  const auto swipes = std::make_shared<RJTableViewCellDelegate>();
  swipes->didTriggerRightUtilityButton = [&](RJTableViewCell&, int) { log << "delete"; };
  const auto source = std::make_shared<TableDataSource>();
  source->numberOfRows = [](TableView&, int) { return 6; };
  source->cellForRow = [&](TableView& table, IndexPath) {
    auto cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", table);
    cell->delegate = swipes;
    const auto face = std::make_shared<Button>(QRectF(10, 10, 40, 40));
    face->addAction(ControlEvent::kTouchUpInside, [this](Control&) { log << "face"; });
    cell->contentView()->addSubview(face);
    return cell;
  };
  const auto events = std::make_shared<TableDelegate>();
  events->didSelectRow = [&](TableView&, IndexPath path) { log << QString::number(path.row); };
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  table->setRowHeight(90);
  table->setDataSource(source);
  table->setDelegate(events);
  driver.show(table);
  const auto press = [&](std::initializer_list<int> keys) {
    log.clear();
    for (const int key : keys) driver.key(key);
    driver.advance(1);
    return log.join(' ');
  };
  press({Qt::Key_Down, Qt::Key_Right, Qt::Key_Right});
  for (const auto& cell : table->visibleCells())
    EXPECT_EQ(std::static_pointer_cast<SwipeTableCell>(cell)->cellScrollView()->contentOffset().x(), 0);
  EXPECT_EQ(press({Qt::Key_Left, Qt::Key_Tab, Qt::Key_Return}), "delete")
      << "what is in view, and nothing else";
  press({Qt::Key_Home});
  EXPECT_EQ(press({Qt::Key_Left, Qt::Key_Down, Qt::Key_Return}), "1");
}

TEST_F(ListPieces, StripsShareTheRoomAmongTheirButtons) {
  for (const auto& [count, width] : {std::pair(2, 66.0), {3, 66.0}, {4, 65.0}, {5, 52.0}}) {
    RJUtilityButtons buttons;
    for (int i = 0; i < count; ++i) rj_addUtilityButtonWithColor(buttons, Qt::red, QString("x"));
    EXPECT_EQ(RJUtilityButtonView(buttons, [](int) {}).utilityButtonWidth(), width);
  }
  // Letters at the edge would lie over the last one.
  const auto contacts = std::make_shared<TableView>();
  const auto source = std::make_shared<TableDataSource>();
  source->sectionIndexTitles = [](TableView&) { return QStringList("A"); };
  contacts->setDataSource(source);
  EXPECT_EQ(std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", *contacts)->rightUtilityButtonsWidth(),
            66 + 15);
}

struct Refresh : std::enable_shared_from_this<Refresh> {
  UVARefreshTableHeaderDelegate answers;
  TableDelegate events;
  std::shared_ptr<TableView> table = std::make_shared<TableView>(QRectF(0, 0, 320, 500));
  std::shared_ptr<UVARefreshTableHeaderView> header =
      std::make_shared<UVARefreshTableHeaderView>(QRectF(0, -500, 320, 500));
  int refreshes = 0;
  bool isLoading = false;

  static std::shared_ptr<Refresh> make() {
    auto refresh = std::make_shared<Refresh>();
    Refresh* const self = refresh.get();
    self->answers.didTriggerRefresh = [self](UVARefreshTableHeaderView&) { ++self->refreshes; };
    self->answers.dataSourceIsLoading = [self](UVARefreshTableHeaderView&) { return self->isLoading; };
    self->events.didScroll = [self](ScrollView& view) { self->header->uvaRefreshScrollViewDidScroll(view); };
    self->events.didEndDragging = [self](ScrollView& view, bool) {
      self->header->uvaRefreshScrollViewDidEndDragging(view);
    };
    self->header->delegate = delegateOf(self, &Refresh::answers);
    self->table->setDelegate(delegateOf(self, &Refresh::events));
    self->table->addSubview(self->header);
    return refresh;
  }
  double y() const { return table->contentOffset().y(); }
};

TEST_F(ListPieces, PullingDownRefreshesOnceAndSaysHowItWent) {
  const auto refresh = Refresh::make();
  driver.show(refresh->table);
  refresh->table->setContentOffset({0, -32.5});
  EXPECT_EQ(refresh->header->whiteHeight(), 12);
  refresh->table->setContentOffset({});

  const auto pull = [&](double by) {
    driver.press({100, 100});
    driver.move({100, 120});
    driver.move({100, 100 + by});
    driver.settle();
  };
  pull(90);  // the list yields less than the finger goes
  EXPECT_TRUE(driver.shows("下拉更新"));
  driver.release();
  driver.advance(0.6);
  EXPECT_EQ(refresh->refreshes, 0);
  pull(200);
  EXPECT_LT(refresh->y(), -65);
  EXPECT_TRUE(driver.shows("放开更新"));
  driver.release();
  driver.advance(1);
  EXPECT_EQ(refresh->refreshes, 1);
  EXPECT_EQ(refresh->y(), -60);
  driver.keepPicture("refreshing");
  refresh->header->uvaRefreshScrollViewDataSourceDidFinishedLoading(*refresh->table, false);
  driver.advance(0.9);
  EXPECT_TRUE(driver.shows("刷新失败"));
  EXPECT_EQ(refresh->y(), -60);
  driver.keepPicture("refresh_failed");
  driver.advance(1.3);
  EXPECT_EQ(refresh->y(), 0);
  EXPECT_EQ(refresh->header->state(), UVARefreshTableHeaderView::kNormal);

  refresh->isLoading = true;
  pull(250);
  driver.release();
  driver.advance(1);
  EXPECT_EQ(refresh->refreshes, 1);

  // Ended without an outcome, it closes at once.
  refresh->isLoading = false;
  pull(250);
  driver.release();
  driver.advance(1);
  EXPECT_EQ(refresh->y(), -60);
  refresh->header->uvaRefreshScrollViewDataSourceDidFinishedLoading(*refresh->table);
  driver.advance(0.4);
  EXPECT_EQ(refresh->y(), 0);
  EXPECT_EQ(refresh->header->state(), UVARefreshTableHeaderView::kNormal);
}

class More final : public PullRefreshTableViewController {
 public:
  More() {
    refreshHeaderHeight = 50;
    hasContent = true;
  }
  void viewDidLoad() override {
    tableView()->setDataSource(rows->tableSource());
    PullRefreshTableViewController::viewDidLoad();
  }
  std::shared_ptr<ArrayDataSource<QString>> rows = texts(20);
};

TEST_F(ListPieces, PullingUpLoadsMoreBelowTheLastRow) {
  const auto screen = std::make_shared<More>();
  driver.show(screen);
  const auto& table = screen->tableView();
  const auto pull = [&](double by) {
    table->setContentOffset({0, table->contentSize().height() - table->height()});
    driver.settle();
    driver.press({100, 400});
    driver.move({100, 380});
    driver.move({100, 400 - by});
    driver.settle();
  };
  pull(60);
  EXPECT_TRUE(driver.shows(screen->textPull));
  driver.release();
  EXPECT_FALSE(screen->isLoading());
  driver.advance(1);
  pull(200);
  EXPECT_TRUE(driver.shows(screen->textRelease));
  driver.release();
  driver.advance(1);
  EXPECT_TRUE(screen->isLoading());
  EXPECT_EQ(table->contentOffset().y(), table->contentSize().height() + 50 - table->height())
      << "it stays seen";
  screen->rows->setItems(texts(25)->items());
  table->reloadData();
  driver.advance(1.1);
  EXPECT_FALSE(screen->isLoading());
  EXPECT_EQ(screen->refreshFooterView()->frame().top(), 25 * 44);
  screen->hasMore = false;
  pull(200);
  EXPECT_TRUE(driver.shows(screen->textNoMore));
  driver.release();
  EXPECT_FALSE(screen->isLoading());
}

TEST_F(ListPieces, ABadgeIsDraggedAwayOrComesBack) {
  struct Case {
    std::vector<double> way;
    bool isTapWanted, isGone;
  };
  for (const Case& wanted :
       {Case{{20, 40}, true, false}, Case{{30, 80}, false, true}, Case{{30, 80, 30}, false, false},
        Case{{}, false, false}, Case{{}, true, true}}) {
    const auto row = std::make_shared<View>(QRectF(0, 200, 320, 50));
    const auto badge = std::make_shared<DragableBadgeView>();
    const auto answers = std::make_shared<DragableBadgeDelegate>();
    int broken = 0;
    answers->didBrokenBadgeView = [&](DragableBadgeView&) { ++broken; };
    answers->shouldDismissWhenSingleClickBadgeView = [&](DragableBadgeView&) { return wanted.isTapWanted; };
    badge->delegate = answers;
    badge->badgeView()->setText("8");
    badge->sizeToFit();
    badge->setCenter({100, 20});
    row->addSubview(badge);
    driver.show(row);
    driver.settle();
    driver.press({102, 221});
    for (double x : wanted.way) driver.move({102 + x, 221});
    if (!wanted.way.empty()) {
      EXPECT_EQ(badge->superview(), driver.window.get());
      EXPECT_EQ(badge->center(), QPointF(100 + wanted.way.back(), 220));
    }
    driver.settle();
    driver.keepPicture(QString("badge_%1").arg(wanted.way.size()));
    driver.release();
    driver.advance(0.5);
    EXPECT_EQ(broken, wanted.isGone);
    EXPECT_EQ(badge->superview(), wanted.isGone ? nullptr : row.get());
    EXPECT_EQ(badge->isHidden(), wanted.isGone);
    EXPECT_EQ(driver.window->subviews().size(), 1U) << "nothing is left over the screen";
    EXPECT_TRUE(wanted.isGone || badge->center() == QPointF(100, 20));
    EXPECT_EQ(badge->badgeView()->frame(), badge->bounds()) << "shaking has left it as large as it was";
    row->removeFromSuperview();
  }
}

class Child final : public ViewController {
 public:
  Child(QStringList& log, int number) : log_(log), name_(QString::number(number)) {}
  void viewWillAppear(bool) override { log_ << "will+" + name_; }
  void viewDidAppear(bool) override { log_ << "did+" + name_; }
  void viewWillDisappear(bool) override { log_ << "will-" + name_; }
  void viewDidDisappear(bool) override { log_ << "did-" + name_; }

 private:
  QStringList& log_;
  const QString name_;
};

TEST_F(ListPieces, OnlyThePageThatIsSeenAppears) {
  const auto pager = std::make_shared<PagerViewController>();
  for (int i = 0; i < 3; ++i) pager->addChildViewController(std::make_shared<Child>(log, i));
  pager->nextPage();
  EXPECT_TRUE(log.isEmpty()) << "nothing can be turned yet";
  driver.show(pager);
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"will+0", "did+0"}));
  EXPECT_EQ(pager->scrollView()->contentSize().width(), 960);
  EXPECT_EQ(pager->childViewControllers()[2]->view()->frame().x(), 640);
  pager->previousPage();
  driver.advance(0.5);
  EXPECT_TRUE(log.isEmpty());
  const View& first = *pager->childViewControllers()[0]->view();
  for (int i = 0; i < 2; ++i) pager->nextPage();  // the second time on its way
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"will-0", "will+1"}));
  EXPECT_FALSE(first.isUserInteractionEnabled());
  driver.advance(0.5);
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"did-0", "did+1"}));
  EXPECT_TRUE(first.isUserInteractionEnabled());
  EXPECT_EQ(pager->pageControl()->currentPage(), 1);
  pager->previousPage();
  driver.advance(0.5);
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"will-1", "will+0", "did-1", "did+0"}));
  pager->nextPage();
  driver.advance(0.5);
  log.clear();

  driver.press({300, 300});
  driver.move({280, 300});
  driver.move({145, 300});
  EXPECT_TRUE(log.isEmpty());
  driver.move({135, 300});
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"will-1", "will+2", "did-1", "did+2"}));
  driver.release();
  driver.advance(1);
  pager->pageControl()->setCurrentPage(0);
  pager->changePage();
  driver.advance(1);
  EXPECT_EQ(std::exchange(log, {}), (QStringList{"will-2", "will+0", "did-2", "did+0"}));
  EXPECT_EQ(pager->page(), 0);
  driver.show(std::make_shared<ViewController>());
  EXPECT_EQ(log, (QStringList{"will-0", "did-0"}));
}

TEST_F(ListPieces, TheHintGoesWithTheFirstCharacterAndTheCaretStaysClear) {
  const auto text = std::make_shared<UIPlaceHolderTextView>(QRectF(0, 100, 200, 80));
  text->setPlaceHolder("说点什么");
  driver.show(text);
  EXPECT_TRUE(driver.shows("说点什么"));
  driver.tap({50, 110});
  driver.type("a");
  EXPECT_FALSE(driver.shows("说点什么"));
  text->insertText("\nb\nc\nd\ne\nf");
  driver.advance(0.4);
  EXPECT_NEAR(text->bounds().bottom() - text->caretRect().bottom(), 7, 0.6);
  text->setText({});
  EXPECT_TRUE(driver.shows("说点什么"));
}

TEST_F(ListPieces, GesturesOfATableLeaveItsButtonsAlone) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 500));
  const auto tap = std::make_shared<TapGestureRecognizer>();
  int taps = 0;
  bool mayBegin = true;
  tap->addAction([&](GestureRecognizer&) { ++taps; });
  const auto former = std::make_shared<GestureDelegate>();
  former->shouldBegin = [&](GestureRecognizer&) { return mayBegin; };
  tap->delegate = former;
  table->addGestureRecognizer(tap);
  const auto button = std::make_shared<View>(QRectF(0, 0, 100, 50));
  table->addSubview(button);
  UIScrollViewGestureRecognizerDelegate keeper(*table);
  keeper.exlutionViews = {button};
  driver.show(table);
  driver.tap({50, 20});
  EXPECT_EQ(taps, 0);
  driver.tap({200, 20});
  EXPECT_EQ(taps, 1);
  mayBegin = false;
  driver.advance(1);
  driver.tap({200, 20});
  EXPECT_EQ(taps, 1);
}

TEST_F(ListPieces, SmallThingsStandWhereTheyShould) {
  const PullUpRefreshTableFooterView footer({0, 0, 320, 40});
  const QRectF text = footer.infoLabel()->frame(), spinner = footer.activityIndicator()->frame();
  EXPECT_EQ(text.left() + spinner.right(), 320) << "centred together";
  EXPECT_EQ(spinner.left() - text.right(), 10);
  EXPECT_TRUE(footer.activityIndicator()->isAnimating());

  const auto bar = std::make_shared<QXRSearchBar>(QRectF(0, 0, 320, 44));
  driver.show(bar);
  bar->setEnable(true);
  EXPECT_FALSE(bar->dimingView());
  bar->setEnable(false);
  driver.tap({100, 20});
  EXPECT_FALSE(bar->textField()->isEditing());
  bar->setEnable(true);
  driver.advance(1);
  driver.tap({100, 20});
  EXPECT_TRUE(bar->textField()->isEditing());
}

TEST_F(ListPieces, LinksAreUnderlinedAsFarAsTheirTitleIsShown) {
  const auto link = std::make_shared<UnderlineButton>(QRectF(0, 100, 0, 0));
  link->setTitleColor(Qt::red);
  link->setTitle(". . . . . . . . . . . . . . . . . . . . . . . . . . . . . .", Font::system(14), 80);
  driver.show(link);
  EXPECT_EQ(link->width(), 90);
  const auto longestRedRun = [&] {
    const QImage picture = driver.picture(1);
    int longest = 0;
    for (int y = 100; y < 125; ++y) {
      for (int x = 0, run = 0; x < picture.width(); ++x) {
        run = picture.pixelColor(x, y).green() < 200 ? run + 1 : 0;
        longest = std::max(longest, run);
      }
    }
    return longest;
  };
  EXPECT_NEAR(longestRedRun(), 85, 10);
  link->setShowUnderLine(false);
  EXPECT_LT(longestRedRun(), 30);

  std::vector<std::shared_ptr<Button>> buttons;
  driver.show(UnderlinedButton::buttonWithTitle("帮助", buttons, [this](Control&) { log << "pressed"; }));
  driver.tapView(*buttons.at(0));
  EXPECT_EQ(log, QStringList{"pressed"});
}

TEST_F(ListPieces, ARowAlsoOpensToButtonsOnItsLeft) {
  const auto table = std::make_shared<TableView>(QRectF(0, 0, 320, 568));
  const auto swipes = std::make_shared<RJTableViewCellDelegate>();
  swipes->didTriggerLeftUtilityButton = [&](RJTableViewCell&, int i) { log << QString("left %1").arg(i); };
  swipes->didTriggerRightUtilityButton = [&](RJTableViewCell&, int i) { log << QString("right %1").arg(i); };
  const auto cell = std::make_shared<SwipeTableCell>(CellStyle::kDefault, "", *table);
  RJUtilityButtons buttons;
  rj_addUtilityButtonWithColor(buttons, Qt::blue, QString("置顶"));
  rj_addUtilityButtonWithColor(buttons, Qt::blue, Image::solid(Qt::green, {20, 20}));
  cell->setLeftUtilityButtons(buttons);
  cell->delegate = swipes;
  const auto source = ArrayDataSource<int>::withItems({0}, [&](TableView&, int, IndexPath) { return cell; });
  table->setDataSource(source->tableSource());
  driver.show(table);
  EXPECT_EQ(driver.pixel({99, 22}), QColor(Qt::white));

  driver.drag({100, 22}, {220, 22}, 1);
  driver.advance(0.6);
  EXPECT_EQ(cell->cellState(), RJCellState::kLeftOpen);
  EXPECT_EQ(driver.pixel({99, 22}), QColor(Qt::green));
  driver.tap({99, 22});
  driver.advance(0.3);
  cell->hideUtilityButtons(false);
  driver.advance(0.6);
  cell->showRightButtons();
  driver.tap({290, 22});
  driver.advance(0.3);
  EXPECT_EQ(log, (QStringList{"left 1", "right 0"}));
}

TEST_F(ListPieces, ADropJoinsItsEndsUntilItBreaks) {
  const auto drop = std::make_shared<SlimeView>();
  driver.show(drop);
  EXPECT_TRUE(drop->stretch({100, 200}, {150, 200}));
  for (const double x : {100, 125, 150}) EXPECT_EQ(driver.pixel({x, 200}), BadgeLabel::color()) << x;
  EXPECT_EQ(driver.pixel({100, 205}), QColor(Qt::white)) << "thin at the old place";
  EXPECT_EQ(driver.pixel({150, 205}), BadgeLabel::color());
  drop->hide();
  EXPECT_EQ(driver.pixel({125, 200}), QColor(Qt::white));
  EXPECT_FALSE(drop->stretch({100, 200}, {155, 200}));
  EXPECT_EQ(driver.pixel({125, 200}), QColor(Qt::white));
}

TEST_F(ListPieces, AHeaderThatIsPulledIntoViewRefreshesTheList) {
  struct Screen : LoadMoreTableViewController {
    using LoadMoreTableViewController::LoadMoreTableViewController;
    bool refresh() override { return LoadMoreTableViewController::refresh() && ++refreshes; }
    int refreshes = 0;
  };
  const auto screen = std::make_shared<Screen>(TableStyle::kPlain);
  const auto header = std::make_shared<View>(QRectF(0, 0, 320, 50));
  screen->tableView()->setAlwaysBounceVertical(true);
  driver.show(screen);
  driver.drag({100, 100}, {100, 400});
  EXPECT_EQ(screen->refreshes, 0) << "without a header";
  screen->setHeaderView(header);
  driver.advance(1);
  driver.drag({100, 100}, {100, 120});
  driver.advance(1);
  EXPECT_EQ(screen->refreshes, 0);
  for (int i = 0; i < 2; ++i) {
    driver.drag({100, 100}, {100, 400});
    driver.advance(1);
    EXPECT_EQ(screen->tableView()->contentOffset().y(), -50) << "it stays in view meanwhile";
  }
  EXPECT_EQ(screen->refreshes, 1);
  screen->refreshCompleted();
  driver.advance(1);
  EXPECT_EQ(screen->tableView()->contentInset().top(), 0);
}

TEST_F(ListPieces, ARowShowsTheLinesThatItIsGiven) {
  RightAngleGroupCell cell;
  const auto first = std::make_shared<View>(), second = std::make_shared<View>();
  EXPECT_FALSE(cell.sectionLine(RightAngleGroupCell::kSectionTopLine));
  for (const auto& line : {first, second}) {
    cell.setSectionLine(RightAngleGroupCell::kSectionTopLine, line);
    EXPECT_EQ(line->superview(), &cell);
  }
  EXPECT_FALSE(first->superview());
}

}  // namespace
