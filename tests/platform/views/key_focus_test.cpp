#include "platform/views/controls/key_focus.h"
#include "platform/base/delegate.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/switch.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/editing/text_view.h"
#include "platform/views/text/link_label.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <array>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QUrl>

namespace {

// Rows of a text and a button, below a field and above a last button.
class Rows : public TableViewController {
 public:
  QStringList told;

  void viewDidLoad() override {
    TableViewController::viewDidLoad();
    source_.numberOfRows = [](TableView&, int) { return 40; };
    source_.cellForRow = [this](TableView&, IndexPath path) {
      auto cell = std::make_shared<TableViewCell>();
      cell->textLabel()->setText(QString::number(path.row));
      cell->setAccessoryView(button("more " + QString::number(path.row)));
      return cell;
    };
    if (heightOf) events_.heightForRow = [this](TableView&, IndexPath path) { return heightOf(path.row); };
    events_.didSelectRow = [this](TableView&, IndexPath path) { told << QString::number(path.row); };
    tableView()->setTableHeaderView(field);
    tableView()->setTableFooterView(button("last"));
    navigationItem()->setRightItem(
        std::make_shared<BarButtonItem>("edit", [this](BarButtonItem&) { told << "edit"; }));
  }

  std::shared_ptr<Button> button(const QString& name) {
    auto made = std::make_shared<Button>(QRectF(0, 0, 60, 30));
    made->setTitle(name);
    made->addAction(ControlEvent::kTouchUpInside, [this, name](Control&) { told << name; });
    return made;
  }

  std::function<double(int)> heightOf;
  const std::shared_ptr<TextField> field = std::make_shared<TextField>(QRectF(0, 0, 320, 40));
};

QRectF ring() {
  const auto shown = WindowStack::shared().keyFocus().ring();
  return shown ? shown->view->convert(shown->rect, nullptr) : QRectF();
}

TEST(KeyFocus, LeadsThroughBarsFieldsRowsAndWhatTheyHold) {
  ScreenDriver phone;
  const auto rows = std::make_shared<Rows>();
  const auto stack = NavigationController::withRoot(rows);
  phone.show(stack);
  const auto press = [&](std::initializer_list<int> keys) {
    rows->told.clear();
    for (const int key : keys) phone.key(key);
    return rows->told.join(' ');
  };
  EXPECT_TRUE(ring().isEmpty());
  EXPECT_EQ(press({Qt::Key_Down, Qt::Key_Return}), "0") << "the first arrow shows where the keys are";
  EXPECT_EQ(press({Qt::Key_Down, Qt::Key_Down, Qt::Key_Space}), "2");
  EXPECT_EQ(press({Qt::Key_Tab, Qt::Key_Return}), "more 2");
  EXPECT_EQ(press({Qt::Key_Down, Qt::Key_Return}), "3") << "from within a row to the next";
  for (const char* const meant : {"3", "more 3"}) {
    rows->tableView()->setContentOffset({0, 20}, true);
    EXPECT_EQ(press({Qt::Key_Return}), meant) << "also while the list runs";
    press({Qt::Key_Tab});
  }
  press({Qt::Key_Up});
  EXPECT_EQ(press({Qt::Key_End, Qt::Key_Return}), "39");
  EXPECT_TRUE(phone.window->bounds().contains(ring()));
  EXPECT_EQ(press({Qt::Key_PageUp, Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Home, Qt::Key_Return}), "0");
  EXPECT_EQ(press({Qt::Key_Backtab}), "");
  EXPECT_TRUE(rows->field->isFirstResponder());
  EXPECT_TRUE(ring().isEmpty()) << "the caret tells";
  EXPECT_EQ(press({Qt::Key_Backtab, Qt::Key_Return}), "edit");
  EXPECT_FALSE(rows->field->isFirstResponder());
  EXPECT_EQ(press({Qt::Key_Backtab, Qt::Key_Return}), "last") << "all around";
  EXPECT_EQ(press({Qt::Key_Down, Qt::Key_Return}), "last") << "the rows are above";

  // A screen that comes and goes leaves the keys where they were.
  press({Qt::Key_Home, Qt::Key_Down});
  const QRectF before = ring();
  stack->pushViewController(std::make_shared<Rows>(), true);
  phone.advance(1);
  EXPECT_TRUE(ring().isEmpty());
  phone.key(Qt::Key_Escape);
  phone.advance(1);
  EXPECT_FALSE(before.isEmpty());
  EXPECT_EQ(ring(), before);
  phone.press({160, 300});
  phone.release();
  EXPECT_TRUE(ring().isEmpty()) << "it is for keys alone";
  phone.key(Qt::Key_Down);
  EXPECT_TRUE(ring().contains(160, 300)) << "and comes back where the finger was";
}

TEST(KeyFocus, PagesPassOverNothingHoweverHighTheRowsAre) {
  ScreenDriver phone;
  const auto rows = std::make_shared<Rows>();
  rows->heightOf = [](int row) {
    return std::array{90.0, 310.0, 150.0, 280.0, 60.0, 400.0, 220.0}[size_t(row) % 7];
  };
  phone.show(NavigationController::withRoot(rows));
  phone.key(Qt::Key_Down);
  TableView& table = *rows->tableView();
  const auto seen = [&] { return table.bounds().marginsRemoved(table.contentInset()); };
  for (const int key : {Qt::Key_PageDown, Qt::Key_PageUp}) {
    for (int page = 0; page < 40; ++page) {
      const QRectF before = seen();
      phone.key(key);
      EXPECT_LE(std::abs(seen().top() - before.top()), before.height() + 1) << page;
    }
    const IndexPath last{0, key == Qt::Key_PageDown ? 39 : 0};
    EXPECT_TRUE(seen().contains(table.rectForRow(last))) << "and get there";
  }
}

TEST(KeyFocus, WhoWritesOnAfterATabPressesNothing) {
  ScreenDriver phone;
  const auto rows = std::make_shared<Rows>();
  phone.show(NavigationController::withRoot(rows));
  rows->field->becomeFirstResponder();
  phone.key(Qt::Key_Backtab);
  ASSERT_FALSE(ring().isEmpty());
  phone.key(Qt::Key_A, Qt::NoModifier, "a");
  phone.key(Qt::Key_Space, Qt::NoModifier, " ");
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(rows->told.isEmpty()) << rows->told.join(' ').toStdString();
}

TEST(KeyFocus, TabAndReturnAfterATextSendItAndDoNotLeaveIt) {
  ScreenDriver phone;
  const auto root = std::make_shared<ViewController>(), letter = std::make_shared<ViewController>();
  const auto stack = NavigationController::withRoot(root);
  phone.show(stack);
  QString told;
  letter->navigationItem()->setRightItem(
      std::make_shared<BarButtonItem>("send", [&](BarButtonItem&) { told += "sent"; }));
  const auto text = std::make_shared<TextView>(QRectF(0, 0, 320, 200));
  letter->view()->addSubview(text);
  stack->pushViewController(letter, false);
  phone.settle();
  text->becomeFirstResponder();
  text->setText("dear all");
  phone.key(Qt::Key_Tab);
  phone.key(Qt::Key_Return);
  phone.settle();
  EXPECT_EQ(told, "sent");
  EXPECT_EQ(stack->topViewController(), letter);
  for (const int key : {Qt::Key_Tab, Qt::Key_Return}) phone.key(key);
  phone.settle();
  EXPECT_EQ(stack->topViewController(), root);
}

TEST(KeyFocus, TheRingStaysWithWhatARowShows) {
  ScreenDriver phone;
  QString items = "bcdefghijklmnopqrstuvwxyz", told;
  static const std::array<char, 128> kObjects{};
  const auto source = std::make_shared<TableDataSource>();
  source->numberOfRows = [&](TableView&, int) { return int(items.size()); };
  source->objectForRow = [&](TableView&, IndexPath path) { return &kObjects.at(items[path.row].unicode()); };
  source->cellForRow = [&](TableView& table, IndexPath path) {
    auto cell = table.dequeueReusableCell("row");
    if (!cell) {
      cell = std::make_shared<TableViewCell>(CellStyle::kDefault, "row");
      const auto made = std::make_shared<Button>(QRectF(0, 0, 60, 30));
      made->addAction(ControlEvent::kTouchUpInside,
                      [&](Control& pressed) { told += dynamic_cast<Button&>(pressed).currentTitle(); });
      cell->setAccessoryView(made);
    }
    dynamic_cast<Button&>(*cell->accessoryView()).setTitle(items[path.row]);
    return cell;
  };
  const auto events = std::make_shared<TableDelegate>();
  events->didSelectRow = [&](TableView&, IndexPath path) { told += items[path.row].toUpper(); };
  const auto table = std::make_shared<TableView>(QRectF(0, 20, 320, 400));
  table->setDataSource(source);
  table->setDelegate(events);
  table->setTableHeaderView(std::make_shared<Button>(QRectF(0, 0, 60, 30)));
  phone.show(table);
  const auto comes = [&](const QString& item) {
    items.prepend(item);
    table->reloadData();
    phone.settle();
    phone.key(Qt::Key_Return);
  };
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Down);
  comes("a");
  phone.key(Qt::Key_Tab);
  comes("1");
  phone.wheel({160, 200}, {0, -600});
  phone.advance(1);
  phone.key(Qt::Key_Return);
  EXPECT_EQ(told, "Cc") << "nobody has led the keys to what has come into view";
  const QPointF read = table->contentOffset();
  phone.key(Qt::Key_Tab);
  EXPECT_FALSE(ring().isEmpty());
  EXPECT_EQ(table->contentOffset(), read) << "nor would anybody go on elsewhere";
  told.clear();
  phone.key(Qt::Key_End);
  items.chop(1);
  table->reloadData();
  phone.settle();
  phone.key(Qt::Key_Return);
  EXPECT_EQ(told, "Y") << "the last row has gone, so the one before it is at hand";
  const auto below = std::make_shared<Button>(QRectF(0, 430, 60, 30));
  phone.show(below);
  items.chop(1);
  table->reloadData();
  phone.settle();
  phone.key(Qt::Key_Down);
  EXPECT_EQ(WindowStack::shared().keyFocus().ring()->view, below.get()) << "and what lies below is next";
}

TEST(KeyFocus, WhatStandsAboveAndBelowTheRowsIsReadByKeysToo) {
  ScreenDriver phone;
  const auto source = std::make_shared<TableDataSource>();
  source->numberOfRows = [](TableView&, int) { return 1; };
  source->cellForRow = [](TableView&, IndexPath) { return std::make_shared<TableViewCell>(); };
  const auto listOf = [&](const QRectF& frame, double rowHeight) {
    auto list = std::make_shared<TableView>(frame);
    list->setDataSource(source);
    list->setRowHeight(rowHeight);
    return list;
  };
  const auto text = listOf({0, 64, 320, 504}, 450);
  const auto heading = std::make_shared<View>(QRectF(0, 0, 320, 130));
  const auto end = std::make_shared<View>(QRectF(0, 0, 320, 250));
  const auto files = listOf({0, 200, 320, 50}, 50);
  files->setScrollEnabled(false);
  end->addSubview(files);
  text->setTableHeaderView(heading);
  text->setTableFooterView(end);
  phone.show(text);
  const auto leadsTo = [&](Qt::Key key, const View& view) {
    for (int i = 0; i < 6; ++i) {
      phone.key(key);
      phone.advance(1);
    }
    return text->frame().contains(view.convert(view.bounds(), nullptr));
  };
  EXPECT_TRUE(leadsTo(Qt::Key_Down, *files));
  EXPECT_EQ(ring(), files->convert(files->bounds(), nullptr));
  EXPECT_TRUE(leadsTo(Qt::Key_Up, *heading));
  EXPECT_TRUE(leadsTo(Qt::Key_PageDown, *files));
  EXPECT_TRUE(leadsTo(Qt::Key_PageUp, *heading));
}

TEST(KeyFocus, APressOnARowThatCantBeChosenTurnsItsSwitch) {
  ScreenDriver phone;
  TableDataSource source;
  const auto toggle = std::make_shared<Switch>();
  source.numberOfRows = [](TableView&, int) { return 1; };
  source.cellForRow = [&](TableView&, IndexPath) {
    auto cell = std::make_shared<TableViewCell>();
    cell->setSelectionStyle(CellSelectionStyle::kNone);
    cell->setAccessoryView(toggle);
    return cell;
  };
  const auto kept = std::make_shared<TableDataSource>(source);
  const auto table = std::make_shared<TableView>(QRectF(0, 20, 320, 400));
  table->setDataSource(kept);
  phone.show(table);
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(toggle->isOn());
}

TEST(KeyFocus, APressOnALabelWithAMenuFollowsTheLinkThatFillsIt) {
  struct MenuLabel : LinkLabel {
    bool canBecomeFirstResponder() const override { return true; }
  };
  ScreenDriver phone;
  const auto label = std::make_shared<MenuLabel>();
  const auto told = std::make_shared<LinkLabelDelegate>();
  QStringList chosen;
  told->didSelectLink = [&](LinkLabel&, const LabelLink& link) { chosen << link.target; };
  label->delegate = told;
  label->setText("delete");
  label->addLink({{0, 6}, "delete"});
  label->sizeToFit();
  label->setFrame({{20, 60}, label->bounds().size()});
  ASSERT_EQ(label->pressPlaces(), std::vector{label->bounds()});
  phone.show(label);
  for (const int key : {Qt::Key_Tab, Qt::Key_Return}) phone.key(key);
  EXPECT_EQ(chosen, QStringList("delete"));
  label->becomeFirstResponder();
  EXPECT_FALSE(ring().isEmpty()) << "its menu takes no keys away";
}

TEST(KeyFocus, ArrowsKeepToTheirRowAndColumn) {
  ScreenDriver phone;
  const auto panel = std::make_shared<View>(QRectF(0, 0, 320, 568));
  panel->addSubview(std::make_shared<Button>(QRectF(46, 100, 194, 30)));
  for (int i = 0; i < 8; ++i)
    panel->addSubview(std::make_shared<Button>(QRectF(i % 4 * 80, 137 + i / 4 * 70, 80, 70)));
  phone.show(panel);
  for (const int key : {Qt::Key_Tab, Qt::Key_Tab}) phone.key(key);
  for (const auto& [key, place] : {std::pair(Qt::Key_Right, QPoint(120, 172)),
                                   {Qt::Key_Right, {200, 172}},
                                   {Qt::Key_Down, {200, 242}},
                                   {Qt::Key_Left, {120, 242}},
                                   {Qt::Key_Up, {120, 172}},
                                   {Qt::Key_Up, {143, 115}}}) {
    phone.key(key);
    EXPECT_EQ(ring().center().toPoint(), place);
  }
}

TEST(KeyFocus, ArrowsLeadFromTheLastLinkOfALineToTheFirstOfTheNext) {
  ScreenDriver phone;
  const auto label = std::make_shared<LinkLabel>();
  label->setNumberOfLines(0);
  label->setText("a long way to one\ntwo");
  label->addLink({{14, 3}, "one"});
  label->addLink({{18, 3}, "two"});
  label->sizeToFit();
  label->setFrame({{20, 60}, label->bounds().size()});
  phone.show(label);
  phone.show(std::make_shared<Button>(QRectF(250, 20, 40, 90)));  // beside both lines, its middle above them
  phone.key(Qt::Key_Tab);
  const QRectF one = ring();
  phone.key(Qt::Key_Right);
  const QRectF two = ring();
  EXPECT_GT(two.center().y(), one.center().y());
  EXPECT_LT(two.right(), one.left());
  phone.key(Qt::Key_Left);
  EXPECT_EQ(ring(), one);
}

TEST(KeyFocus, TheRingCoversNoWord) {
  ScreenDriver phone;
  const auto word = std::make_shared<Button>(QRectF(100, 100, 40, 20));
  word->setTitle("word");
  phone.show(word);
  const QImage before = phone.picture(2);
  phone.key(Qt::Key_Tab);
  const QImage after = phone.picture(2);
  const QRect place(202, 202, 76, 36);
  EXPECT_NE(after, before);
  EXPECT_EQ(after.copy(place), before.copy(place));
}

TEST(KeyFocus, ControlTabShowsTheNextTab) {
  ScreenDriver phone;
  const auto tabs = std::make_shared<TabBarController>();
  const auto second = std::make_shared<Rows>();
  tabs->setViewControllers({std::make_shared<Rows>(), second, std::make_shared<Rows>()});
  phone.show(tabs);
  phone.key(Qt::Key_Tab, Qt::ControlModifier);
  EXPECT_EQ(tabs->selectedIndex(), 1);
  EXPECT_FALSE(ring().isEmpty()) << "it tells where the arrows go on";
  phone.key(Qt::Key_Down);
  phone.key(Qt::Key_Return);
  EXPECT_EQ(second->told.join(' '), "1");
  phone.key(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier);
  phone.key(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_EQ(tabs->selectedIndex(), 2);
  phone.key(Qt::Key_Tab);
  EXPECT_TRUE(WindowStack::shared().editor()) << "Tab begins where one writes";

  for (int i = 0; i < 2; ++i) phone.key(Qt::Key_Backtab);
  ASSERT_GT(ring().top(), 500) << "to the bar with the tabs";
  phone.press({300, 540});
  phone.release();
  phone.key(Qt::Key_Down);
  EXPECT_TRUE(QRectF(0, 0, 320, 500).contains(ring())) << "after the mouse arrows begin in the list";
}

TEST(KeyFocus, ATabShownByKeysGoesOnWhereItWasRead) {
  ScreenDriver phone;
  const auto tabs = std::make_shared<TabBarController>();
  const auto rows = std::make_shared<Rows>();
  rows->heightOf = [](int) { return 300.0; };
  tabs->setViewControllers({rows, std::make_shared<Rows>()});
  phone.show(tabs);
  const auto come = [&] {
    for (int i = 0; i < 2; ++i) phone.key(Qt::Key_Tab, Qt::ControlModifier);
    return rows->tableView()->contentOffset().y();
  };
  for (const double read : {700.0, 1000.0}) {  // the row that the keys come to is cut off below, then above
    rows->tableView()->setContentOffset({0, read});
    EXPECT_EQ(come(), read);
  }
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Up);
  phone.key(Qt::Key_Return);
  EXPECT_EQ(rows->told.join(' '), "3 2");
}

TEST(KeyFocus, AFieldThatIsBeingLeftTakesNoMoreLetters) {
  ScreenDriver phone;
  const auto rows = std::make_shared<Rows>();
  const auto stack = NavigationController::withRoot(rows);
  phone.show(stack);
  phone.key(Qt::Key_Tab);
  rows->field->resignFirstResponder();
  phone.type("a");
  EXPECT_EQ(rows->field->text(), "a") << "the ring is enough";
  rows->field->resignFirstResponder();
  stack->pushViewController(std::make_shared<ViewController>(), true);
  phone.advance(0.1);
  EXPECT_FALSE(WindowStack::shared().editor()) << "nor for an input method";
  phone.type("b");
  EXPECT_EQ(rows->field->text(), "a");
}

TEST(Pointer, TellsWhatAPressWouldDo) {
  ScreenDriver phone;
  const auto rows = std::make_shared<Rows>();
  phone.show(NavigationController::withRoot(rows));
  EXPECT_EQ(KeyFocus::pointerAt({100, 80}), Qt::IBeamCursor);
  EXPECT_EQ(KeyFocus::pointerAt({100, 130}), Qt::ArrowCursor);
  EXPECT_EQ(KeyFocus::pointerAt({290, 126}), Qt::PointingHandCursor);
}

// Who rests before he drags wants to select; the menu comes with the right button, the menu key and fingers.
TEST(EditMenuOfAField, OpensForNoLeftButtonThatRests) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(10, 100, 300, 30));
  field->setText("text");
  phone.show(field);
  const auto touch = [&](int id, Touch::Phase phase) {
    WindowStack::shared().touch(id, phase, {30, 115}, phone.clock.uptime());
    phone.advance(1);
  };
  touch(Touch::kMouse, Touch::Phase::kBegan);
  EXPECT_FALSE(EditMenu::shared().isVisible());
  touch(Touch::kMouse, Touch::Phase::kEnded);
  touch(0, Touch::Phase::kBegan);
  EXPECT_TRUE(EditMenu::shared().isVisible());
  touch(0, Touch::Phase::kEnded);
  phone.key(Qt::Key_Escape);
  phone.advance(1);
}

TEST(EditMenuOfAField, OpensWithTheMenuKeyForWhatIsSelected) {
  ScreenDriver phone;
  const auto field = std::make_shared<TextField>(QRectF(10, 100, 300, 30));
  phone.show(field);
  field->becomeFirstResponder();
  phone.type("one two");
  phone.key(Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
  phone.key(Qt::Key_Menu);
  phone.advance(1);
  EXPECT_TRUE(EditMenu::shared().isVisible());
  phone.key(Qt::Key_Return);  // the first command cuts
  phone.advance(1);
  EXPECT_FALSE(EditMenu::shared().isVisible());
  phone.type("three");
  EXPECT_EQ(field->text(), "one three");
}

TEST(Clipboard, AFilesPathIsNoText) {
  auto* const file = new QMimeData;
  file->setUrls({QUrl::fromLocalFile("/home/user/report.txt")});
  QGuiApplication::clipboard()->setMimeData(file);
  EXPECT_FALSE(clipboard::hasText());
  EXPECT_EQ(clipboard::text(), "");
  clipboard::setText("text");
  EXPECT_EQ(clipboard::text(), "text");
}

// Each question to one that hangs holds the window for seconds.
TEST(Clipboard, AsksAProgramThatDoesNotAnswerOnce) {
  struct Silent : QMimeData {
    QStringList formats() const override { return ++questions, QStringList(); }
    bool hasFormat(const QString&) const override { return ++questions, false; }
    mutable int questions = 0;
  };
  auto* const silent = new Silent;
  QGuiApplication::clipboard()->setMimeData(silent);
  EXPECT_EQ(clipboard::text(), "");
  EXPECT_EQ(silent->questions, 1);
  clipboard::setText("text");
}

}  // namespace
