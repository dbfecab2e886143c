// Tables: rows that come into view, changes with movement, selection, editing, and gestures in rows.
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <set>

namespace {

using Sections = std::vector<QStringList>;

// A table over lists of texts, with what a screen would fill in.
struct List : std::enable_shared_from_this<List> {
  Sections sections;
  std::function<double(IndexPath)> height = [](IndexPath) { return 50.0; };
  int cellsMade = 0;
  QStringList log;
  TableDataSource source;
  TableDelegate delegate;
  std::shared_ptr<TableView> table;

  static std::shared_ptr<List> make(Sections sections, TableStyle style = TableStyle::kPlain) {
    auto list = std::make_shared<List>();
    list->sections = std::move(sections);
    list->table = std::make_shared<TableView>(QRectF(0, 0, 320, 500), style);
    List* const self = list.get();
    self->source.numberOfSections = [self](TableView&) { return int(self->sections.size()); };
    self->source.numberOfRows = [self](TableView&, int section) {
      return int(self->sections[section].size());
    };
    self->source.cellForRow = [self](TableView& table, IndexPath path) {
      auto cell = table.dequeueReusableCell("text");
      if (!cell) {
        cell = std::make_shared<TableViewCell>(CellStyle::kDefault, "text");
        ++self->cellsMade;
      }
      cell->textLabel()->setText(self->sections[path.section][path.row]);
      return cell;
    };
    self->delegate.heightForRow = [self](TableView&, IndexPath path) { return self->height(path); };
    self->delegate.didSelectRow = [self](TableView&, IndexPath path) { self->note("+", path); };
    self->delegate.didDeselectRow = [self](TableView&, IndexPath path) { self->note("-", path); };
    list->table->setDataSource(delegateOf(self, &List::source));
    list->table->setDelegate(delegateOf(self, &List::delegate));
    return list;
  }

  void note(const QString& what, IndexPath path) { log << what + sections[path.section][path.row]; }
  QStringList shown() const {
    QStringList texts;
    for (const auto& cell : table->visibleCells()) texts << cell->textLabel()->text();
    return texts;
  }
  double top(const QString& text) const {
    for (const auto& cell : table->visibleCells()) {
      if (cell->textLabel()->text() == text) return cell->convert(QPointF(), nullptr).y();
    }
    return -1;
  }
};

QStringList numbers(int count, const QString& prefix = {}) {
  QStringList texts;
  for (int i = 0; i < count; ++i) texts << prefix + QString::number(i);
  return texts;
}

class TableViewTest : public testing::Test {
 protected:
  ScreenDriver driver;
};

TEST_F(TableViewTest, ACellThatIsUsedAgainHasRoomForItsNewTexts) {
  const auto list = List::make({{"1", "2"}});
  list->source.cellForRow = [&](TableView& table, IndexPath path) {
    auto cell = table.dequeueReusableCell("count");
    if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kValue1, "count");
    cell->textLabel()->setText("title " + list->sections[0][path.row]);
    cell->detailTextLabel()->setText(list->sections[0][path.row]);
    return cell;
  };
  driver.show(list->table);
  list->sections = {{"12345", "678"}};
  list->table->reloadData();
  driver.advance(0.1);
  for (const auto& cell : list->table->visibleCells()) {
    for (const Label* label : {cell->textLabel(), cell->detailTextLabel()})
      EXPECT_GE(label->width(), label->sizeThatFits({320, 50}).width()) << label->text().toStdString();
  }
}

TEST_F(TableViewTest, ShowsAThousandRowsWithAHandfulOfCells) {
  const auto list = List::make({numbers(1000)});
  driver.show(list->table);
  EXPECT_EQ(list->table->contentSize().height(), 50000);
  EXPECT_EQ(list->shown(), numbers(10));
  for (int i = 0; i < 20; ++i) {
    driver.drag({100, 450}, {100, 20}, 0.05);
    driver.advance(0.3);
  }
  EXPECT_LE(list->cellsMade, 12);
  list->table->scrollToRow({0, 500}, ScrollPosition::kTop, false);
  EXPECT_EQ(list->shown().first(), "500");
  EXPECT_EQ(list->top("500"), 0);
  driver.tap({100, 60});
  EXPECT_EQ(list->log, QStringList{"+501"}) << "a tap reaches what is under it after any scroll";
}

TEST_F(TableViewTest, KeepsHeadersInSightUntilTheNextOnePushesThemOut) {
  const auto list = List::make({numbers(10, "a"), numbers(30, "b")});
  list->source.titleForHeader = [](TableView&, int section) { return section ? "B" : "A"; };
  list->table->reloadData();
  driver.show(list->table);
  const auto header = [&](const QString& title) {
    const View* view = driver.viewShowing(title);
    return view ? view->superview()->convert(QPointF(), nullptr).y() : -1000;
  };
  EXPECT_EQ(header("A"), 0);
  list->table->setContentOffset({0, 200});
  driver.settle();
  EXPECT_EQ(header("A"), 0);
  EXPECT_EQ(list->top("a4"), 28);
  list->table->setContentOffset({0, 510});
  driver.settle();
  EXPECT_EQ(header("A"), -10);
  EXPECT_EQ(header("B"), 18);
  list->table->scrollToRow({1, 5}, ScrollPosition::kTop, false);
  driver.settle();
  EXPECT_EQ(header("B"), 0);
  EXPECT_EQ(list->top("b5"), 28) << "not hidden below the header";
}

TEST_F(TableViewTest, EveryRowHasItsLineAtEveryZoom) {
  const auto list = List::make({numbers(10)});
  list->table->setSeparatorColor(Qt::black);
  driver.show(list->table);
  for (double zoom : {1.0, 1.131, 1.37, 1.58, 2.0, 2.71}) {
    const QImage picture = driver.picture(zoom);
    for (int row = 1; row <= 10; ++row) {
      const int edge = int(std::round(50 * row * zoom));
      EXPECT_EQ(picture.pixelColor(int(200 * zoom), edge - 1), QColor(Qt::black)) << row << " at " << zoom;
    }
  }
}

TEST_F(TableViewTest, TouchesChooseRowsAndDragsDoNot) {
  const auto list = List::make({numbers(100)});
  driver.show(list->table);
  const auto cell = list->table->cellForRow({0, 2});
  driver.press({100, 120});
  driver.advance(0.2);
  EXPECT_TRUE(cell->isHighlighted());
  driver.move({100, 60});
  EXPECT_FALSE(cell->isHighlighted());
  driver.release();
  driver.advance(4);
  EXPECT_TRUE(list->log.isEmpty());

  list->table->setContentOffset({0, 0});
  driver.tap({100, 120});
  driver.tap({100, 20});
  EXPECT_EQ(list->log, (QStringList{"+2", "-2", "+0"}));
  EXPECT_EQ(list->table->indexPathForSelectedRow(), IndexPath(0, 0));
  EXPECT_TRUE(list->table->cellForRow({0, 0})->isSelected());
  list->table->reloadData();
  EXPECT_FALSE(list->table->indexPathForSelectedRow()) << "numbers may mean other rows now";
  EXPECT_FALSE(list->table->cellForRow({0, 0})->isSelected());
}

TEST_F(TableViewTest, EditingMarksRows) {
  const auto list = List::make({numbers(5)});
  list->source.canEditRow = [](TableView&, IndexPath path) { return path.row != 3; };
  list->delegate.editingStyleForRow = [](TableView& table, IndexPath) {
    return table.isEditing() ? EditingStyle::kMark : EditingStyle::kNone;
  };
  driver.show(list->table);
  driver.tap({100, 20});
  list->log.clear();
  list->table->setEditing(true, true);
  driver.advance(0.5);
  EXPECT_TRUE(list->table->indexPathsForSelectedRows().empty());
  EXPECT_EQ(list->table->cellForRow({0, 0})->contentView()->frame().left(), 38);
  EXPECT_EQ(list->table->cellForRow({0, 3})->contentView()->frame().left(), 0);
  for (int row : {1, 2, 3, 1}) driver.tap({100, 50.0 * row + 10});
  EXPECT_EQ(list->log, (QStringList{"+1", "+2", "-1"}));
  EXPECT_EQ(list->table->indexPathsForSelectedRows(), (std::vector<IndexPath>{{0, 2}}));
  list->table->setEditing(false, false);
  driver.settle();
  EXPECT_TRUE(list->table->indexPathsForSelectedRows().empty());
  EXPECT_EQ(list->table->cellForRow({0, 0})->contentView()->frame().left(), 0);
}

TEST_F(TableViewTest, ABatchOfChangesMovesRowsToTheirPlaces) {
  const auto list = List::make({{"a", "b", "c", "d"}, {"x"}});
  driver.show(list->table);
  list->table->selectRow({0, 2}, false);
  const auto c = list->table->cellForRow({0, 2});
  list->sections = {{"new", "a", "c", "d"}, {"y"}, {"x", "z"}};
  list->table->beginUpdates();
  list->table->deleteRows({{0, 1}}, RowAnimation::kFade);
  list->table->insertRows({{0, 0}, {2, 1}}, RowAnimation::kAutomatic);
  list->table->insertSections({1}, RowAnimation::kFade);
  EXPECT_EQ(list->table->cellForRow({0, 2}), c) << "until the end all is as before";
  list->table->endUpdates();
  EXPECT_EQ(list->table->cellForRow({0, 2}), c);
  EXPECT_EQ(list->table->indexPathForSelectedRow(), IndexPath(0, 2));
  driver.advance(0.15);
  driver.picture();
  driver.advance(1);
  EXPECT_EQ(list->shown(), (QStringList{"new", "a", "c", "d", "y", "x", "z"}));
  for (int i = 0; i < 7; ++i) EXPECT_EQ(list->top(list->shown()[i]), 50 * i);
  EXPECT_FALSE(driver.shows("b"));
  EXPECT_EQ(list->table->contentSize().height(), 350);

  list->sections = {{"other"}};
  list->table->insertRows({{0, 0}}, RowAnimation::kFade);
  driver.advance(1);
  EXPECT_EQ(list->shown(), QStringList{"other"}) << "changes that don't add up load the table anew";
}

TEST_F(TableViewTest, APressSurvivesAChangeAndChoosesTheRowItBeganOn) {
  const auto list = List::make({{"a", "b", "c"}});
  driver.show(list->table);
  driver.press({100, 75});
  driver.advance(0.2);
  list->sections[0].prepend("new");
  list->table->insertRows({{0, 0}}, RowAnimation::kFade);
  driver.advance(0.5);
  driver.release();
  EXPECT_EQ(list->log, QStringList{"+b"});
  EXPECT_FALSE(list->table->cellForRow({0, 2})->isHighlighted());
}

TEST_F(TableViewTest, AClickOnAHeaderCountsThoughTheTableIsLoadedAnewMeanwhile) {
  const auto list = List::make({{"a"}, {"b"}});
  std::vector<std::weak_ptr<View>> headers;
  list->delegate.viewForHeader = [&](TableView&, int section) {
    const auto header = std::make_shared<Button>();
    header->addAction(ControlEvent::kTouchUpInside, [&, name = list->sections[section].first()](Control&) {
      list->log << name;
      list->table->reloadData();
    });
    headers.push_back(header);
    return header;
  };
  driver.show(list->table);
  driver.press({100, 90});
  for (const char* news : {"new", "newer"}) {
    list->sections.insert(list->sections.begin(), {news});
    list->table->reloadData();
    driver.advance(0.1);
  }
  driver.move({101, 91});
  driver.release();
  driver.settle();
  EXPECT_EQ(list->log, QStringList{"b"});
  EXPECT_EQ(std::ranges::count_if(headers, [](const auto& made) { return !made.expired(); }), 4);
}

TEST_F(TableViewTest, WhatIsBeingReadStaysWhenRowsComeAbove) {
  const auto list = List::make({numbers(50)});
  driver.show(list->table);
  list->table->setContentOffset({0, 520});
  driver.settle();
  list->height = [](IndexPath path) { return path.row < 3 ? 70.0 : 50.0; };
  list->sections[0] = numbers(3, "new") + list->sections[0];
  list->table->insertRows({{0, 0}, {0, 1}, {0, 2}}, RowAnimation::kFade);
  EXPECT_EQ(list->top("10"), -20);
  driver.advance(0.1);
  EXPECT_EQ(list->top("10"), -20);
  driver.advance(1);
  EXPECT_EQ(list->top("10"), -20);

  // A visible row that goes to the top of the list: those below it close the gap.
  list->sections[0].move(14, 0);
  list->table->beginUpdates();
  list->table->deleteRows({{0, 14}}, RowAnimation::kFade);
  list->table->insertRows({{0, 0}}, RowAnimation::kFade);
  list->table->endUpdates();
  driver.advance(1);
  EXPECT_EQ(list->top("10"), -20);
  EXPECT_EQ(list->top("12"), 30);

  // At its end no gap opens, whether a row goes up from there or one above vanishes.
  list->table->setContentOffset(list->table->restingOffset({0, 1e6}));
  driver.settle();
  const double lastTop = list->top("49");
  for (const bool isMoved : {true, false}) {
    const int row = isMoved ? 50 : 1;
    const QString text = list->sections[0].takeAt(row);
    if (isMoved) list->sections[0].prepend(text);
    list->table->beginUpdates();
    list->table->deleteRows({{0, row}}, RowAnimation::kFade);
    if (isMoved) list->table->insertRows({{0, 0}}, RowAnimation::kFade);
    list->table->endUpdates();
    driver.advance(1);
    EXPECT_EQ(list->top("49"), lastTop) << isMoved;
  }

  // At its top a list shows what comes.
  list->table->setContentOffset({0, 0});
  list->sections[0].prepend("latest");
  list->table->insertRows({{0, 0}}, RowAnimation::kFade);
  driver.advance(1);
  EXPECT_EQ(list->top("latest"), 0);

  // Whoever is led there comes to the very top, though a row comes on the way or a banner goes.
  const auto leadToTopWhile = [&](const std::function<void()>& change) {
    list->table->setContentOffset({0, 500});
    list->table->setContentOffset({0, 0}, true);
    driver.advance(0.1);
    change();
    driver.advance(1);
    return list->table->contentOffset().y();
  };
  const auto showBanner = [&](const std::shared_ptr<View>& banner) {
    list->table->beginUpdates();
    list->table->setTableHeaderView(banner);
    list->table->endUpdates();
  };
  EXPECT_EQ(leadToTopWhile([&] {
              list->sections[0].prepend("later");
              list->table->insertRows({{0, 0}}, RowAnimation::kFade);
            }),
            0);
  showBanner(std::make_shared<View>(QRectF(0, 0, 320, 38)));
  EXPECT_EQ(leadToTopWhile([&] { showBanner(nullptr); }), 0);
  EXPECT_EQ(leadToTopWhile([&] {
              list->sections[0].prepend("last");
              list->table->reloadAfterMoves([](IndexPath path) { return IndexPath{0, path.row + 1}; });
            }),
            0);
}

// While hundreds move up again and again, as after a holiday, the list would stay empty.
TEST_F(TableViewTest, RowsFromFarAwayAreSeenAtOnce) {
  constexpr int kRows = 2000;
  const auto list = List::make({numbers(kRows)});
  driver.show(list->table);
  const auto moveUp = [&](int moved = kRows / 2) {
    list->table->beginUpdates();
    for (int i = 0; i < moved; ++i) {
      list->sections[0].move(kRows - 1, 0);
      list->table->moveRow({0, kRows - 1 - i}, {0, moved - 1 - i});
    }
    list->table->endUpdates();
    driver.advance(0.15);
  };
  moveUp();
  const QImage early = driver.picture();
  driver.advance(1);
  EXPECT_EQ(early, driver.picture());

  moveUp();
  moveUp();  // the first ones come back before they are out of sight
  EXPECT_EQ(early, driver.picture());

  for (int i = 0; i < 30; ++i) moveUp(20);
  EXPECT_LE(list->cellsMade, 60) << "those that are out of sight are used again though rows still move";
}

TEST_F(TableViewTest, HeaderFooterAndWhatLiesAboveScrollWithTheRows) {
  const auto list = List::make({numbers(3)});
  const auto above = std::make_shared<View>(QRectF(0, -500, 320, 500));
  const auto cover = std::make_shared<View>(QRectF(0, -110, 320, 320));
  const auto banner = std::make_shared<View>(QRectF(0, 0, 320, 35));
  list->table->addSubview(above);
  list->table->insertSubview(cover, 0);
  list->table->setTableHeaderView(banner);
  list->table->setTableFooterView(std::make_shared<View>(QRectF(0, 0, 100, 20)));
  driver.show(list->table);
  EXPECT_EQ(list->top("0"), 35);
  EXPECT_EQ(list->table->contentSize().height(), 205);
  EXPECT_EQ(list->table->tableFooterView()->frame(), QRectF(0, 185, 320, 20));
  EXPECT_EQ(list->table->hitTest({100, 60})->enclosing<TableViewCell>(),
            list->table->cellForRow({0, 0}).get())
      << "cells lie above what was put behind them";
  banner->setFrame({0, 0, 320, 60});
  list->table->setTableHeaderView(banner);
  driver.settle();
  EXPECT_EQ(list->top("0"), 60);
  list->table->setTableHeaderView(nullptr);
  driver.settle();
  EXPECT_EQ(list->top("0"), 0);
}

TEST_F(TableViewTest, TheIndexJumpsToSectionsAndKeepsTheTableFromScrolling) {
  const auto list = List::make({numbers(20, "a"), numbers(20, "b"), numbers(20, "c")});
  QStringList asked;
  list->source.sectionIndexTitles = [](TableView&) {
    return QStringList{TableView::kIndexSearch, "A", "B", "C", "D"};
  };
  list->source.sectionForIndexTitle = [&](TableView&, const QString& title, int index) -> std::optional<int> {
    asked << title;
    return title == "D" ? std::nullopt : std::optional(std::max(0, index - 1));
  };
  list->table->reloadData();
  driver.show(list->table);
  driver.press({313, 250});
  driver.advance(0.2);
  EXPECT_EQ(list->shown().first(), "b0");
  driver.move({313, 265});
  EXPECT_EQ(list->shown().first(), "c0");
  driver.move({313, 500});
  EXPECT_EQ(list->shown().first(), "c0") << "no section, no jump";
  driver.release();
  EXPECT_EQ(asked, (QStringList{"B", "C", "D"}));
}

// A row that slides aside and uncovers a button, the way screens build theirs.
class SwipeCell : public TableViewCell {
 public:
  explicit SwipeCell(TableView& table) : TableViewCell(CellStyle::kDefault, "swipe"), table_(table) {
    scroll_ = std::make_shared<ScrollView>(QRectF(0, 0, 320, 50));
    scroll_->setContentSize({386, 50});
    delegate_ = std::make_shared<ScrollDelegate>();
    delegate_->willEndDragging = [this](ScrollView& scroll, const QPointF& velocity, QPointF& target) {
      const bool opens = velocity.x() >= 0.5 || (velocity.x() > -0.5 && target.x() > 33);
      scroll.setContentOffset({opens ? 66.0 : 0, 0}, true);
      table_.setOpenIndexPath(opens ? table_.indexPathForCell(this) : std::nullopt);
    };
    scroll_->setDelegate(delegate_);
    addSubview(scroll_);
  }
  void hideUtilityButtons(bool animated) override {
    scroll_->setContentOffset({0, 0}, animated);
    table_.setOpenIndexPath({});
  }
  double uncovered() const { return scroll_->contentOffset().x(); }

 private:
  TableView& table_;
  std::shared_ptr<ScrollView> scroll_;
  std::shared_ptr<ScrollDelegate> delegate_;
};

TEST_F(TableViewTest, ASwipeOpensOneRowAndTheNextDragOnlyClosesIt) {
  const auto list = List::make({numbers(40)});
  list->source.cellForRow = [](TableView& table, IndexPath) {
    auto cell = table.dequeueReusableCell("swipe");
    return cell ? cell : std::make_shared<SwipeCell>(table);
  };
  driver.show(list->table);
  const auto cell = [&](int row) {
    return std::static_pointer_cast<SwipeCell>(list->table->cellForRow({0, row}));
  };
  driver.drag({250, 75}, {200, 80}, 0.1);
  driver.advance(0.5);
  EXPECT_EQ(cell(1)->uncovered(), 66);
  EXPECT_EQ(list->table->contentOffset().y(), 0) << "a swipe in a row doesn't scroll the table";
  EXPECT_EQ(list->table->openIndexPath(), IndexPath(0, 1));

  driver.drag({100, 400}, {100, 200}, 0.2);
  driver.advance(1);
  EXPECT_EQ(cell(1)->uncovered(), 0);
  EXPECT_EQ(list->table->contentOffset().y(), 0);
  driver.drag({100, 400}, {102, 200}, 0.2);
  EXPECT_GT(list->table->contentOffset().y(), 100);
}

TEST_F(TableViewTest, ManyChangesCanBeLoadedAtOnce) {
  const auto list = List::make({numbers(3)});
  driver.show(list->table);
  int asked = 0;
  list->height = [&](IndexPath) { return ++asked, 50.0; };
  for (int i = 3; i < 100; ++i) {
    list->sections[0] << QString::number(i);
    list->table->setNeedsReloadData();
  }
  EXPECT_EQ(asked, 0);
  EXPECT_EQ(list->table->rectForRow({0, 99}).top(), 4950) << "whoever asks gets the new rows";
  EXPECT_EQ(asked, 100);
  list->sections[0] = numbers(2, "n");
  list->table->setNeedsReloadData();
  driver.settle();
  EXPECT_EQ(list->shown(), numbers(2, "n"));
}

TEST_F(TableViewTest, ARowWhoseDataFailsStillTakesItsPlace) {
  const auto list = List::make({numbers(3)});
  int reloads = 0;
  list->source.cellForRow = [&](TableView& table, IndexPath) {
    if (++reloads == 1) table.reloadData();
    return nullptr;
  };
  driver.show(list->table);
  driver.settle();
  EXPECT_EQ(list->table->visibleCells().size(), 3);
}

}  // namespace
