#include "platform/views/controls/button.h"
#include "platform/views/tree/phone.h"
#include "platform/views/tree/screen.h"
#include "platform/views/tree/window_stack.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/alerts/qxr_actionsheet.h"
#include "ui_kit/alerts/qxr_container_view.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/status/hp_progress_hud.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Writes down what sheets and menus tell.
struct Listener : std::enable_shared_from_this<Listener> {
  ActionSheetDelegate sheet;
  QXRActionSheetDelegate menu;
  QStringList heard;

  static std::shared_ptr<Listener> make() {
    auto made = std::make_shared<Listener>();
    auto* self = made.get();
    made->sheet.clickedButton = [self](auto&, int index) { self->heard << QString::number(index); };
    made->sheet.didDismiss = [self](auto&, int) { self->heard << "gone"; };
    made->menu.clickedButton = [self](auto&, int index) { self->heard << QString::number(index); };
    made->menu.cancel = [self](auto&) { self->heard << "cancel"; };
    return made;
  }
};

class Overlays : public testing::Test {
 protected:
  ~Overlays() override {
    HPProgressHUD::setCanDismiss(true);
    HPProgressHUD::dismiss();
    TQAlertView::dismissAllAlertview();
    AlertViewUtil::dismissAllActionsheet();
    phone.advance(3);
  }

  std::shared_ptr<RightAngleActionSheet> sheet(const QString& destructive = "D") {
    auto made = RightAngleActionSheet::withTitle({}, delegateOf(listener.get(), &Listener::sheet), "C",
                                                 destructive, {"A", "B"});
    made->show();
    phone.advance(0.4);
    return made;
  }
  std::shared_ptr<QXRActionsheet> menu(const QStringList& titles, const std::vector<Image>& images = {}) {
    return QXRActionsheet::withDelegate(delegateOf(listener.get(), &Listener::menu), titles, images);
  }
  void open(QXRActionsheet& menu) {
    menu.showFromPoint({290, 60}, phone.window);
    phone.advance(0.4);
  }
  void tap(const View& view) {
    phone.tapView(view);
    phone.advance(0.4);
  }
  static Window* top() { return WindowStack::shared().windows().back().get(); }
  static const View& box() { return *HPProgressHUD::sharedView().subviews().at(0); }

  ScreenDriver phone;
  std::shared_ptr<Listener> listener = Listener::make();
};

TEST_F(Overlays, ASheetReportsEachButtonAndTheDimmedArea) {
  for (const QString title : {"D", "A", "B", "C"}) {
    sheet();
    phone.tapText(title);
    phone.advance(0.4);
  }
  const auto open = sheet();
  EXPECT_EQ(open->firstOtherButtonIndex(), 1);
  EXPECT_NEAR(open->containerView()->frame().top(), 568 - (4 * 55 + 2 * 0.5 + 10), 0.01);
  phone.tap({160, 100});
  phone.advance(0.4);
  EXPECT_THAT(listener->heard, ElementsAre("0", "gone", "1", "gone", "2", "gone", "3", "gone", "3", "gone"));
  EXPECT_EQ(sheet(QString())->firstOtherButtonIndex(), 0);
}

TEST_F(Overlays, ASheetShowsItsLinesAtAnyZoom) {
  sheet();
  for (double zoom : {1.0, 1.3, 1.4965, 1.77}) {
    const QImage image = phone.picture(zoom);
    int lines = 0;
    for (int y = 0; y < image.height(); ++y) lines += image.pixelColor(20, y) == QColor(199, 199, 199);
    EXPECT_EQ(lines, 2) << zoom;
  }
}

TEST_F(Overlays, ASheetTellsLongNamesApartThatDifferOnlyAtTheirEnd) {
  QList<QImage> seen;
  for (const char* name :
       {"2026年12月上海分公司费用报销明细表-第6周.xlsx", "2026年12月上海分公司费用报销明细表-第7周.xlsx"}) {
    const auto sheet = RightAngleActionSheet::withTitle(name, {}, "C");
    sheet->show();
    phone.advance(0.4);
    seen << phone.picture(1);
    sheet->actionSheetCancel();
    phone.advance(0.4);
  }
  EXPECT_FALSE(seen[0] == seen[1]);
}

// Over a picture in a wide window, a click beside it may land far from the phone.
TEST_F(Overlays, ASheetLiesOnAllThatFillsTheWindow) {
  Screen screen;
  screen.resize(1000, 568);
  const auto picture = std::make_shared<OverlayWindow>();
  picture->setFillsScreen(true);
  picture->open(kWindowLevelNormal + 1);
  const auto sheet = this->sheet();
  EXPECT_EQ(sheet->containerView()->width(), Phone::shared().screenBounds().width());
  screen.resize(1200, 568);
  screen.grab();
  phone.tap(screen.area().topLeft() + QPointF(5, 5));
  phone.advance(0.4);
  EXPECT_THAT(listener->heard, ElementsAre("3", "gone"));
  picture->setHidden(true);
}

TEST_F(Overlays, ReturnConfirmsASheetOnlyWhenThereIsNothingToChoose) {
  sheet();
  phone.key(Qt::Key_Return);
  EXPECT_TRUE(listener->heard.isEmpty());
  phone.key(Qt::Key_Escape);
  EXPECT_TRUE(phone.window->isKey()) << "one may write on while it slides away";
  phone.advance(0.4);
  RightAngleActionSheet::withTitle({}, delegateOf(listener.get(), &Listener::sheet), "C", "D")->show();
  phone.key(Qt::Key_Return);
  phone.advance(0.4);
  EXPECT_EQ(listener->heard.size(), 2) << "nobody has seen the question yet";
  phone.key(Qt::Key_Return);
  phone.key(Qt::Key_Return);
  EXPECT_FALSE(phone.window->isKey()) << "it has yet to happen";
  phone.advance(0.4);
  EXPECT_THAT(listener->heard, ElementsAre("3", "gone", "0", "gone"));
}

// Who lies on top, who gets the clicks, and where the keys go when the upper one has gone.
TEST_F(Overlays, LieAboveEachOtherByTheirLevels) {
  const auto sheet = this->sheet();
  const auto alert = AlertViewUtil::showAlertWithMessage("message", "title");  // leaves the sheet open
  HPProgressHUD::show();
  phone.advance(0.3);
  EXPECT_TRUE(sheet->isVisible());
  EXPECT_EQ(top(), sheet->window());
  tap(*sheet->rightAngleButtons()[0]);
  EXPECT_THAT(listener->heard, ElementsAre("0", "gone"));

  Window* const progress = HPProgressHUD::sharedView().window();
  EXPECT_EQ(top(), progress);
  EXPECT_TRUE(progress->isKey()) << "it had taken the keys from the sheet";
  tap(*alert->allButtons()[0]);
  EXPECT_TRUE(alert->isVisible()) << "progress keeps touches from it";
  HPProgressHUD::showWithMaskType(HPProgressHUD::Mask::kNone);
  phone.settle();
  const auto menu = this->menu({"a"});
  open(*menu);
  tap(*menu->buttonsArray()[0]);
  EXPECT_EQ(listener->heard.last(), "0") << "without a mask touches pass";
  HPProgressHUD::dismiss();
  phone.advance(0.3);
  EXPECT_TRUE(alert->alertWindow()->isKey());

  // The lock screen covers all of these; only urgent alerts cover it.
  const auto lock = std::make_shared<OverlayWindow>();
  lock->open(kWindowLevelAlert + 200);
  lock->setBackgroundColor(Qt::gray);
  tap(*alert->allButtons()[0]);
  EXPECT_TRUE(alert->isVisible());
  for (const double level : {300, 2000}) {
    const auto urgent = TQAlertView::withTitle({}, "?", {}, "ok");
    urgent->showWithLevel(kWindowLevelAlert + level);
    phone.advance(0.3);
    EXPECT_EQ(top(), urgent->alertWindow().get());
    tap(*urgent->allButtons()[0]);
    EXPECT_FALSE(urgent->isVisible());
    EXPECT_TRUE(lock->isKey()) << "back to the lock screen, not to what it hides";
  }
  lock->park();
  EXPECT_TRUE(phone.window->isKey());
}

// After a stall the desktop's events come in one go, with no turn of the main queue between them.
TEST_F(Overlays, ProgressKeepsOffAClickThatWasWaitingWhenItWasAskedFor) {
  int requests = 0;
  const auto button = std::make_shared<Control>(QRectF(0, 100, 320, 44));
  button->addAction(ControlEvent::kTouchUpInside, [&](Control&) {
    ++requests;
    HPProgressHUD::show();
  });
  phone.window->addSubview(button);
  for (int round = 1; round <= 2; ++round) {
    for (int click = 0; click < 2; ++click) {
      for (const auto phase : {Touch::Phase::kBegan, Touch::Phase::kEnded})
        WindowStack::shared().touch(0, phase, {160, 120}, phone.clock.uptime());
    }
    EXPECT_EQ(requests, round);
    HPProgressHUD::dismiss();
    phone.advance(1);
  }
}

TEST_F(Overlays, AMenuGrowsOutOfItsPointAndAnAlertClosesIt) {
  const Image icon = Image::solid(Qt::red, {33, 33});
  EXPECT_FALSE(menu({"a", "b"}, {icon}));
  const auto menu = this->menu({"a", "b", "c"}, {icon, icon, icon});
  menu->showFromPoint({290, 60}, phone.window);
  EXPECT_FALSE(QXRActionsheet::getShowingQxrActionsheet());
  phone.advance(0.4);
  EXPECT_EQ(QXRActionsheet::getShowingQxrActionsheet(), menu);
  EXPECT_EQ(menu->containerView()->frame(), QRectF(290 - 52 - 72.5, 52, 145, 173.25));
  EXPECT_EQ(menu->imageViewsArray()[2]->center(), QPointF(27, 145.25));

  const View* const mark = menu->containerView()->viewWithTag(QXRContainerView::kFirstMark);
  phone.press(ScreenDriver::middleOf(*menu->buttonsArray()[1]));
  EXPECT_FALSE(mark->isHidden());
  phone.move({20, 500});
  phone.release();
  EXPECT_TRUE(mark->isHidden());
  EXPECT_TRUE(listener->heard.isEmpty()) << "slid off the row";
  tap(*menu->buttonsArray()[1]);
  EXPECT_FALSE(QXRActionsheet::getShowingQxrActionsheet());

  open(*menu);
  const auto alert = AlertViewUtil::showAlertNoTitle("hello");
  phone.advance(0.4);
  EXPECT_FALSE(QXRActionsheet::getShowingQxrActionsheet());
  EXPECT_THAT(listener->heard, ElementsAre("1", "cancel"));
  EXPECT_TRUE(alert->alertWindow()->isKey());

  // One that opens while another closes stays known.
  const auto next = this->menu({"next"});
  open(*menu);
  menu->dismissView();
  EXPECT_TRUE(alert->alertWindow()->isKey()) << "one may go on while it shrinks";
  open(*next);
  EXPECT_EQ(QXRActionsheet::getShowingQxrActionsheet(), next);
}

TEST_F(Overlays, ARowOfAMenuThatIsSwitchedOffCannotBeChosen) {
  const auto menu = this->menu({"a", "b"});
  menu->setButton(0, false, Qt::gray, {});
  menu->setButton(2, false, Qt::gray, {});
  open(*menu);
  tap(*menu->buttonsArray()[0]);
  EXPECT_THAT(listener->heard, testing::Not(testing::Contains("0")));
  menu->dismissView();
  phone.advance(1);
}

TEST_F(Overlays, ProgressWithoutAnAnswerBecomesTheTimeOut) {
  HPProgressHUD::showProgressWithStatus("正在登录", 17);
  phone.advance(16.9);
  EXPECT_TRUE(phone.shows("正在登录"));
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("连接超时！"));
  phone.advance(1.2);
  EXPECT_FALSE(phone.shows("连接超时！"));
  EXPECT_TRUE(phone.window->isKey());

  // A result calls the time-out off.
  HPProgressHUD::showProgressWithStatus("正在登录", 17);
  phone.advance(1);
  HPProgressHUD::showSuccessWithStatus("好了", 1);
  phone.advance(0.5);
  EXPECT_TRUE(phone.shows("好了"));
  phone.advance(0.7);
  EXPECT_FALSE(HPProgressHUD::isVisible());
  phone.advance(17);
  EXPECT_FALSE(phone.shows("连接超时！"));
}

TEST_F(Overlays, AFormIsNotSentAgainWhileProgressShows) {
  const auto field = std::make_shared<TextField>(QRectF(10, 100, 200, 30));
  int sent = 0;
  field->addAction(ControlEvent::kEditingDidEndOnExit, [&](Control&) {
    ++sent;
    HPProgressHUD::showProgressWithStatus("正在登录", 17);
  });
  phone.show(field);
  field->becomeFirstResponder();
  phone.key(Qt::Key_Return);
  phone.advance(0.3);
  field->becomeFirstResponder();
  phone.key(Qt::Key_Return);
  EXPECT_EQ(sent, 1);
  phone.type("a");
  EXPECT_EQ(field->text(), "a") << "the caret stays";
  AlertViewUtil::showAlertNoTitle("密码错误");
  phone.advance(0.3);
  phone.type("b");
  EXPECT_EQ(field->text(), "a") << "an alert takes it";
}

TEST_F(Overlays, TheNoticeOfAbsentServersTakesNeitherTapNorKey) {
  const auto field = std::make_shared<TextField>(QRectF(10, 100, 200, 30));
  phone.show(field);
  HPProgressHUD::showProgressWithStatus("正在登录", 17);
  phone.advance(0.3);
  AlertViewUtil::showNetWorkToast();
  phone.advance(0.3);
  phone.tapView(*field);
  EXPECT_TRUE(HPProgressHUD::isVisible());
  EXPECT_TRUE(field->isFirstResponder());
  EXPECT_TRUE(phone.window->isKey());
  phone.advance(2.5);
  EXPECT_FALSE(HPProgressHUD::isVisible());
}

TEST_F(Overlays, ProgressShownAgainWhileItFadesStays) {
  HPProgressHUD::show();
  phone.advance(0.3);
  HPProgressHUD::dismiss();
  phone.advance(0.05);
  EXPECT_FALSE(HPProgressHUD::isVisible()) << "from the moment it begins to go";
  HPProgressHUD::showWithStatus("再来");
  phone.advance(0.5);
  EXPECT_TRUE(HPProgressHUD::isVisible());
  EXPECT_TRUE(phone.shows("再来"));
  EXPECT_TRUE(box().transform().isIdentity());

  // The result before it doesn't take it along when it goes.
  HPProgressHUD::showSuccessWithStatus("好了", 1);
  phone.advance(0.5);
  HPProgressHUD::show();
  phone.advance(2);
  EXPECT_TRUE(HPProgressHUD::isVisible());

  HPProgressHUD::setCanDismiss(false);
  HPProgressHUD::dismiss();
  phone.advance(0.5);
  EXPECT_TRUE(HPProgressHUD::isVisible());
}

TEST_F(Overlays, TheProgressBoxFitsItsText) {
  HPProgressHUD::show();
  phone.advance(0.2);
  EXPECT_EQ(box().bounds().size(), QSizeF(100, 100));
  EXPECT_EQ(box().center(), QPointF(160, 255));
  HPProgressHUD::setStatus("好");
  EXPECT_EQ(box().width(), 124);
  EXPECT_NEAR(box().height(), 99.2, 0.01);
  HPProgressHUD::setStatus(QString("网络").repeated(20));
  EXPECT_LE(box().width(), 234);
  EXPECT_GT(box().height(), 118);
  HPProgressHUD::dismissWithStatus({}, 1);
  phone.settle();
  EXPECT_EQ(box().bounds().size(), QSizeF(100, 52));
  HPProgressHUD::show();
  phone.settle();
  EXPECT_EQ(box().bounds().size(), QSizeF(100, 100)) << "a spinner needs its room again";
}

}  // namespace
