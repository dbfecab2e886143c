#include "platform/base/delegate.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_bar.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/tab_bar_item.h"
#include "platform/views/bars/tool_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "support/screen_driver.h"

#include <gtest/gtest.h>

namespace {

QStringList diary;

QStringList read() { return std::exchange(diary, {}); }

// Writes down its life under its title.
class Page : public ViewController {
 public:
  explicit Page(const QString& title) { setTitle(title); }
  void viewDidLoad() override { note("load"); }
  void viewWillAppear(bool animated) override { note(animated ? "will~" : "will"); }
  void viewDidAppear(bool) override { note("did"); }
  void viewWillDisappear(bool) override { note("leaving"); }
  void viewDidDisappear(bool) override { note("gone"); }
  void note(const QString& event) { diary << title() + " " + event; }
};

class OtherPage final : public Page {
 public:
  using Page::Page;
};

template <class T = Page>
std::shared_ptr<T> page(const QString& title) {
  return std::make_shared<T>(title);
}

struct ControllersTest : testing::Test {
  ScreenDriver phone;
  ControllersTest() { diary.clear(); }
};

TEST_F(ControllersTest, PushAndPopTellTheScreensInOrder) {
  const auto root = page("A"), next = page("B");
  const auto navigation = NavigationController::withRoot(root);
  EXPECT_TRUE(read().isEmpty());
  phone.show(navigation);
  EXPECT_EQ(read(), QStringList({"A load", "A will", "A did"}));
  EXPECT_EQ(root->view()->convert(root->view()->bounds(), nullptr), QRectF(0, 64, 320, 504));

  navigation->pushViewController(next, true);
  EXPECT_TRUE(next->isMovingToParentViewController());
  EXPECT_EQ(read(), QStringList({"B load", "A leaving", "B will~"}));
  phone.tap({160, 300});  // touches rest while screens move
  phone.advance(0.35);
  EXPECT_EQ(read(), QStringList({"A gone", "B did"}));
  EXPECT_FALSE(next->isMovingToParentViewController());
  EXPECT_EQ(next->view()->convert(next->view()->bounds(), nullptr), QRectF(0, 64, 320, 504));
  EXPECT_FALSE(root->isVisible());

  EXPECT_TRUE(phone.tapText("A"));  // the way back bears the name of the screen below
  phone.advance(0.35);
  EXPECT_EQ(read(), QStringList({"B leaving", "A will~", "B gone", "A did"}));
  EXPECT_EQ(next->parentViewController(), nullptr);
  EXPECT_EQ(navigation->popViewControllerAnimated(true), nullptr);
}

TEST_F(ControllersTest, TheStackCanBeCutAndReplaced) {
  const auto a = page("A"), b = page("B"), d = page("D");
  const auto c = page<OtherPage>("C");
  const auto navigation = NavigationController::withRoot(a);
  phone.show(navigation);
  navigation->pushViewController(b, true);
  navigation->pushViewController(c, true);  // the first one hasn't arrived yet
  phone.advance(0.35);
  EXPECT_EQ(navigation->topViewController(), c);
  EXPECT_EQ(c->className(), "OtherPage");
  read();
  navigation->setViewControllers({a, c}, false);  // one out of the middle: nothing moves
  phone.settle();
  EXPECT_TRUE(read().isEmpty());
  EXPECT_EQ(b->navigationController(), nullptr);
  navigation->pushViewController(d, false);
  EXPECT_EQ(navigation->popToViewController(a, false), NavigationController::Controllers({c, d}));
  EXPECT_TRUE(a->isVisible());
  EXPECT_TRUE(navigation->popToRootViewControllerAnimated(false).empty());
}

TEST_F(ControllersTest, TheBarShowsWhatTheTopScreenWants) {
  const auto root = page("Chats"), next = page("Details");
  const auto navigation = NavigationController::withRoot(root);
  phone.show(navigation);
  int taps = 0;
  const auto edit = std::make_shared<BarButtonItem>("Edit", [&](BarButtonItem&) { ++taps; });
  root->navigationItem()->setRightItem(edit);
  phone.settle();
  phone.tapText("Edit");
  edit->setTitle("Finish");
  phone.settle();
  phone.tapText("Finish");
  edit->setEnabled(false);
  phone.tapText("Finish");
  EXPECT_EQ(taps, 2);

  root->navigationItem()->setBackItem(std::make_shared<BarButtonItem>("Back!", nullptr));
  navigation->pushViewController(next, false);
  phone.settle();
  EXPECT_TRUE(phone.shows("Back!"));
  next->navigationItem()->setHidesBackButton(true);
  phone.settle();
  EXPECT_FALSE(phone.shows("Back!"));
  // A long title gives way to the buttons and stays in the middle of the rest.
  next->navigationItem()->setRightItem(edit);
  next->setTitle(QString(40, 'm'));
  phone.settle();
  const View* title = phone.viewShowing(next->title());
  ASSERT_TRUE(title);
  EXPECT_LE(title->convert(title->bounds(), nullptr).right(), edit->view()->convert(QPointF(), nullptr).x());
  // Where it is cut, it keeps its end: there stand counts and the numbers of pages.
  const auto barOf = [&](const QString& text) {
    next->setTitle(text);
    phone.settle();
    return phone.picture();
  };
  EXPECT_NE(barOf(QString(40, 'm') + "(1/2)"), barOf(QString(40, 'm') + "(2/2)"));

  navigation->setNavigationBarHidden(true, true);
  phone.advance(0.3);
  EXPECT_EQ(next->view()->convert(next->view()->bounds(), nullptr), QRectF(0, 0, 320, 568));
}

TEST_F(ControllersTest, EscapeGoesBackLikeTheBackButton) {
  class Stubborn final : public NavigationController {
   public:
    bool isStubborn = true;
    std::shared_ptr<ViewController> popViewControllerAnimated(bool animated) override {
      return isStubborn ? nullptr : NavigationController::popViewControllerAnimated(animated);
    }
  };
  const auto navigation = std::make_shared<Stubborn>();
  const auto root = page("A");
  navigation->setViewControllers({root, page("B")}, false);
  phone.show(navigation);
  EXPECT_TRUE(phone.key(Qt::Key_Escape));
  EXPECT_EQ(navigation->viewControllers().size(), 2u);
  navigation->isStubborn = false;
  phone.key(Qt::Key_Escape);
  EXPECT_EQ(navigation->topViewController(), root);
  phone.advance(0.4);
  EXPECT_FALSE(phone.key(Qt::Key_Escape));
}

TEST_F(ControllersTest, AScreenThatKeysGoOnInStandsStill) {
  const auto root = page("A"), next = page("B"), modal = page("M");
  const auto navigation = NavigationController::withRoot(root);
  phone.show(navigation);
  const auto goesOnIn = [&](ViewController& screen) {
    phone.advance(0.05);
    EXPECT_FALSE(screen.view()->standsStill());
    phone.key(Qt::Key_Tab);
    EXPECT_TRUE(screen.view()->standsStill()) << "what it would slide over has gone";
  };
  navigation->pushViewController(next, true);
  goesOnIn(*next);
  navigation->popViewControllerAnimated(true);
  goesOnIn(*root);
  root->presentViewController(modal, true);
  goesOnIn(*modal);
}

TEST_F(ControllersTest, APresentedScreenCoversTheWholeWindowAndGivesItBack) {
  const auto root = page("A"), modal = page("M");
  const auto navigation = NavigationController::withRoot(root);
  phone.show(navigation);
  read();
  root->presentViewController(modal, true, [] { diary << "presented"; });
  EXPECT_TRUE(modal->isBeingPresented());
  EXPECT_EQ(navigation->visibleViewController(), modal);
  phone.advance(0.4);
  EXPECT_EQ(read(), QStringList({"M load", "A leaving", "M will~", "A gone", "M did", "presented"}));
  EXPECT_EQ(modal->view()->convert(modal->view()->bounds(), nullptr), QRectF(0, 0, 320, 568));
  EXPECT_EQ(modal->presentingViewController(), navigation.get());

  modal->dismissViewControllerAnimated(true, [] { diary << "dismissed"; });
  modal->dismissViewControllerAnimated(true, [] { diary << "again"; });
  phone.advance(0.4);
  EXPECT_EQ(read(), QStringList({"M leaving", "A will~", "M gone", "A did", "dismissed", "again"}));
  EXPECT_EQ(root->presentedViewController(), nullptr);
  EXPECT_TRUE(root->isVisible());

  // Called off while it is still on its way.
  root->presentViewController(modal, true);
  phone.advance(0.1);
  modal->dismissViewControllerAnimated(false, [] { diary << "dismissed"; });
  phone.advance(0.5);
  EXPECT_EQ(read().last(), "dismissed");
  EXPECT_TRUE(root->isVisible());
  EXPECT_FALSE(modal->isVisible());
}

TEST_F(ControllersTest, TabsExchangeTheirScreensAndAskFirst) {
  const auto one = page("One"), two = page("Two");
  const auto tabs = std::make_shared<TabBarController>();
  const auto navigation = NavigationController::withRoot(tabs);
  tabs->setViewControllers({one, two});
  TabBarDelegate rules;
  tabs->delegate = std::shared_ptr<TabBarDelegate>(tabs, &rules);
  rules.didSelectViewController = [](ViewController& controller) {
    diary << "selected " + controller.title();
  };
  phone.show(navigation);
  EXPECT_EQ(read(), QStringList({"One load", "One will", "One did"}));
  EXPECT_EQ(one->view()->convert(one->view()->bounds(), nullptr), QRectF(0, 64, 320, 455));
  phone.tapText("Two");
  EXPECT_EQ(read(),
            QStringList({"Two load", "One leaving", "Two will", "One gone", "Two did", "selected Two"}));
  phone.tapText("Two");
  EXPECT_EQ(read(), QStringList("selected Two"));
  // The second half of a double click presses only what was chosen before it.
  const QPointF first = ScreenDriver::middleOf(*phone.viewShowing("One"));
  phone.doubleTap(first);
  EXPECT_EQ(read().filter("selected"), QStringList("selected One"));
  phone.doubleTap(first);
  EXPECT_EQ(read(), QStringList({"selected One", "selected One"}));
  phone.tapText("Two");
  rules.shouldSelectViewController = [](ViewController&) { return false; };
  phone.tapText("One");
  EXPECT_EQ(tabs->selectedIndex(), 1);
  EXPECT_EQ(two->tabBarController(), tabs.get());
  EXPECT_EQ(two->navigationController(), navigation.get());
  // A covered tab rests and comes back.
  read();
  navigation->pushViewController(page("P"), false);
  navigation->popViewControllerAnimated(false);
  EXPECT_EQ(read().filter("Two"), QStringList({"Two leaving", "Two gone", "Two will", "Two did"}));
}

TEST_F(ControllersTest, ChildrenAppearWithTheirParentOrByHand) {
  class ByHand final : public Page {
   public:
    using Page::Page;
    bool shouldAutomaticallyForwardAppearanceMethods() const override { return false; }
  };
  const auto parent = page("P"), child = page("c"), late = page("late");
  parent->addChildViewController(child);
  parent->view()->addSubview(child->view());
  read();
  phone.show(parent);
  EXPECT_EQ(read(), QStringList({"P will", "c will", "P did", "c did"}));
  parent->addChildViewController(late);
  parent->view()->addSubview(late->view());
  EXPECT_EQ(read(), QStringList({"late load", "late will", "late did"}));
  phone.window->setHidden(true);
  EXPECT_EQ(read(), QStringList({"P leaving", "c leaving", "late leaving", "P gone", "c gone", "late gone"}));
  phone.window->setHidden(false);

  const auto strict = page<ByHand>("S");
  const auto silent = page("s");
  strict->addChildViewController(silent);
  strict->view()->addSubview(silent->view());
  phone.show(strict);
  EXPECT_TRUE(read().filter("s ").filter("will").isEmpty());
  silent->beginAppearanceTransition(true, true);
  silent->endAppearanceTransition();
  EXPECT_EQ(read(), QStringList({"s will~", "s did"}));
}

TEST_F(ControllersTest, ToolBarItemsShareTheRoom) {
  ToolBar bar(QRectF(0, 0, 320, 44));
  const auto box = [](double width) {
    return std::make_shared<BarButtonItem>(std::make_shared<View>(QRectF(0, 0, width, 30)));
  };
  const auto left = box(50), middle = box(60), right = box(50);
  bar.setItems({left, BarButtonItem::flexibleSpace(), middle, BarButtonItem::flexibleSpace(), right});
  bar.layoutIfNeeded();
  EXPECT_EQ(left->view()->frame(), QRectF(8, 7, 50, 30));
  EXPECT_EQ(middle->view()->frame(), QRectF(130, 7, 60, 30));
  EXPECT_EQ(right->view()->frame(), QRectF(262, 7, 50, 30));
  const auto whole = box(320);
  bar.setItems({BarButtonItem::flexibleSpace(), whole, BarButtonItem::flexibleSpace()});
  bar.layoutIfNeeded();
  EXPECT_EQ(whole->view()->frame().x(), 0);
  whole->setWidth(100);
  bar.layoutIfNeeded();
  EXPECT_EQ(whole->view()->frame(), QRectF(110, 7, 100, 30));
}

}  // namespace
