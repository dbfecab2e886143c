#include "platform/views/controllers/search_controller.h"

#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/table_view_controller.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>
#include <QInputMethodEvent>

namespace {

// A long list that shows the hits of its search itself.
struct List : TableViewController {
  void viewDidLoad() override {
    source_.numberOfRows = [](TableView&, int) { return 100; };
    source_.cellForRow = [](TableView&, IndexPath) { return std::make_shared<TableViewCell>(); };
    events_.didSelectRow = [this](TableView&, IndexPath) { ++taps; };
    search = SearchController::withHost(*this);
    tableView()->setTableHeaderView(search->searchBar());
  }
  std::shared_ptr<SearchController> search;
  int taps = 0;
};

}  // namespace

TEST(SearchController, KeepsItsBarAtTheTopAndPutsEverythingBack) {
  for (const bool dims : {false, true}) {
    SCOPED_TRACE(dims);
    ScreenDriver phone;
    const auto list = std::make_shared<List>();
    const auto stack = NavigationController::withRoot(list);
    phone.show(stack);
    list->search->dimsBackground = dims;
    const SearchBar& bar = *list->search->searchBar();
    phone.tapView(bar);
    phone.type("方案");
    phone.advance(0.5);
    EXPECT_TRUE(stack->isNavigationBarHidden());
    EXPECT_EQ(bar.text(), "方案");
    EXPECT_EQ(list->tableView()->convert(list->tableView()->rectForRow({0, 0}), nullptr).top(), 64);

    phone.wheel({160, 300}, {0, -240});
    phone.advance(2);
    EXPECT_EQ(list->tableView()->contentOffset().y() > 0, !dims);
    EXPECT_EQ(bar.convert(QPointF(), nullptr).y(), 20);
    phone.type("书");
    EXPECT_EQ(list->tableView()->convert(list->tableView()->rectForRow({0, 0}), nullptr).top(), 64)
        << "the first hits of another text are seen";
    phone.tap({160, 300});
    phone.advance(0.5);
    EXPECT_EQ(list->taps, dims ? 0 : 1);
    EXPECT_EQ(list->search->isActive(), !dims);

    phone.key(Qt::Key_Escape);
    phone.advance(0.5);
    EXPECT_FALSE(list->search->isActive());
    EXPECT_FALSE(stack->isNavigationBarHidden());
    EXPECT_EQ(bar.text(), "");
    EXPECT_EQ(bar.convert(QPointF(), nullptr).y(), 64);
    EXPECT_TRUE(list->tableView()->isScrollEnabled());
  }
}

TEST(SearchController, BeginsWithTheFirstLetterWhereTheKeysAre) {
  ScreenDriver phone;
  const auto list = std::make_shared<List>();
  phone.show(NavigationController::withRoot(list));
  const SearchBar& bar = *list->search->searchBar();
  for (const int key : {Qt::Key_Down, Qt::Key_Up}) phone.key(key);
  EXPECT_FALSE(list->search->isActive()) << "who only passes by doesn't begin it";
  const auto editor = WindowStack::shared().editor();
  EXPECT_TRUE(editor && editor->isDescendantOf(&bar)) << "for input methods";
  phone.type("su");
  EXPECT_TRUE(list->search->isActive());
  EXPECT_EQ(bar.text(), "su");

  phone.key(Qt::Key_Down);
  phone.type("n");
  EXPECT_EQ(bar.text(), "sun") << "no arrow leads to the rows behind it";

  phone.key(Qt::Key_Escape);
  ASSERT_FALSE(list->search->isActive());
  clipboard::setText("qing");
  for (const int key : {Qt::Key_Down, Qt::Key_Up}) phone.key(key);
  phone.key(Qt::Key_V, Qt::ControlModifier);
  EXPECT_TRUE(list->search->isActive());
  EXPECT_EQ(bar.text(), "qing");
}

TEST(SearchController, KeepsItsHitsWhenOneIsPressedWhileTheInputMethodIsComposing) {
  ScreenDriver phone;
  const auto list = std::make_shared<List>();
  phone.show(NavigationController::withRoot(list));
  list->search->dimsBackground = false;
  const SearchBar& bar = *list->search->searchBar();
  phone.tapView(bar);
  QStringList searched;
  const auto events = std::make_shared<SearchControllerDelegate>();
  events->updateSearchResults = [&](SearchController&) { searched << bar.searchedText(); };
  list->search->delegate = events;
  const auto pressWhileComposing = [&](const QString& letters) {
    QInputMethodEvent event(letters, {});
    bar.textField()->textInput()->inputMethodEvent(event);
    phone.advance(0.5);
    phone.tap({160, 300});
    phone.advance(0.5);
  };
  pressWhileComposing("chen mo");
  EXPECT_EQ(list->taps, 1);
  EXPECT_EQ(searched, QStringList("chenmo"));
  EXPECT_EQ(bar.text(), "chenmo");

  list->search->searchBar()->setText("陈");
  pressWhileComposing("mo");
  EXPECT_EQ(searched, (QStringList{"chenmo", "陈"}));
  EXPECT_EQ(bar.text(), "陈");
}
