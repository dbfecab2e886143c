#include "api/router.h"
#include "app/settings/settings_test.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/device/desktop_notice.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/codec/records/message_ack.h"
#include "settings/lock/draw_pattern_lock_view_controller.h"
#include "settings/lock/draw_table_view.h"
#include "settings/lock/pattern_lock.h"
#include "settings/lock/signal_pass_setting.h"
#include "settings/lock/unlock_signal_pass_controller.h"
#include "support/file_search.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/files.h"

namespace {

class Lock : public SettingsTest {
 protected:
  static bool isLocked() { return AppDelegate::shareDelegate().lock().isOverlayWindowShow(); }

  // Where the dot stands on the screen: the boards begin 124 points below the bar, and 209 below the top.
  static QPointF dot(int number) {
    const int column = (number - 1) % 3, row = (number - 1) / 3;
    return {39 + 26 + 95.0 * column, (isLocked() ? 209 : 64 + 125) + 26 + 95.0 * row};
  }
  void trace(const QList<int>& dots) {
    phone.press(dot(dots.first()));
    for (const int number : dots.mid(1)) phone.move(dot(number));
  }
  void draw(const QList<int>& dots, double thenWait = 0.6) {
    trace(dots);
    phone.release();
    phone.advance(thenWait);
  }
  void lock() {
    pattern_lock::setPattern("010509");
    minimiseAndRestore();
    phone.settle();
  }
  void chenmoWrites(const QString& text) {
    BaseChatSendVo message;
    message.type = 1;
    message.recverIds = {own};
    message.context = text;
    service.im.chat().sendText(idOf("chenmo"), message);
    phone.advance(1);
  }
  static VBPhotoBrowser::Ptr browser() {
    QImage photo(600, 900, QImage::Format_RGB32);
    photo.fill(Qt::magenta);
    return VBPhotoBrowser::withPhotos({VBPhoto::photoWithImage(photo)});
  }
  void typePassword(const QString& password) {
    phone.type(password);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
};

TEST_F(Lock, APatternIsSetOnlyWhenItWasDrawnTwiceAndStandsInNoFile) {
  begin();
  go({"安全与隐私", "未设置"});
  phone.keepPicture("lock-introduction");
  go({"创建手势密码"});
  auto* screen = on<DrawPatternLockViewController>();
  ASSERT_TRUE(screen);

  phone.tap(dot(1));
  EXPECT_TRUE(phone.shows("请绘制解锁图案"));
  draw({1, 3});  // past the second dot without touching it
  EXPECT_TRUE(phone.shows("至少连接3个点"));
  draw({1, 2, 3});
  draw({3, 2, 1}, 0.1);
  EXPECT_TRUE(phone.shows("与上次绘制的图案不一致"));
  phone.keepPicture("lock-mismatch");
  phone.advance(1);
  EXPECT_TRUE(phone.shows("与上次不一致，请重新绘制"));
  EXPECT_EQ(screen->drawTable()->keyString(), "");
  EXPECT_EQ(pattern_lock::pattern(), "");
  EXPECT_FALSE(pattern_lock::isOn());

  draw({7, 4, 7, 1, 5, 3, 6});
  draw({7, 4});
  EXPECT_EQ(screen->drawTable()->keyString(), "070401050306");
  const QPointF preview = screen->drawTable()->convert(QPointF(), nullptr);
  for (int number = 1; number <= 9; ++number) {
    const int column = (number - 1) % 3, row = (number - 1) / 3;
    EXPECT_EQ(phone.pixel(preview + QPointF(11 * column + 4, 11 * row + 4)) == QColor(255, 241, 89),
              !QList({2, 8, 9}).contains(number))
        << number;
  }
  trace({7, 4, 1});
  phone.press(dot(9), 1);  // a second finger neither joins nor ends it
  phone.move(dot(8), 1);
  phone.release(1);
  for (const int number : {5, 3, 6}) phone.move(dot(number));
  phone.keepPicture("lock-drawing");
  phone.release();
  EXPECT_EQ(Keychain::shared().text("com.qxr.yarrowennW", "25275B6C3B1901358EC69FDC2A6D9DB3"),
            "070401050306");
  EXPECT_EQ(UserDefaults::standard().text("C3934F9150CE21B3D778627B343831FA"), "on");
  phone.advance(3);
  EXPECT_EQ(top(), main());
  EXPECT_EQ(filesHolding({"070401050306"}, folders::home()), QStringList());
}

TEST_F(Lock, ItsSettingsKeepThePatternWhileOffAndAreWhereANewOneLeadsBackTo) {
  begin();
  pattern_lock::setPattern("010509");
  go({"安全与隐私", "已开启"});
  phone.keepPicture("lock-settings");
  turn("开启手势密码保护");
  EXPECT_FALSE(phone.shows("重设手势密码"));
  minimiseAndRestore();
  EXPECT_FALSE(isLocked());
  back();
  go({"已关闭"});
  turn("开启手势密码保护");
  EXPECT_EQ(pattern_lock::pattern(), "010509");
  go({"重设手势密码"});
  draw({1, 2, 3});
  draw({1, 2, 3}, 3);
  EXPECT_TRUE(on<SignalPassSetting>());
  EXPECT_EQ(pattern_lock::pattern(), "010203");
}

TEST_F(Lock, ADrawingThatIsCutOffIsNoneAndTheNextOneCounts) {
  begin();
  go({"安全与隐私", "未设置", "创建手势密码"});
  const auto board = on<DrawPatternLockViewController>()->nightDotView();
  trace({1, 2, 3});
  router::push(std::make_shared<ViewController>());
  phone.advance(1);
  phone.release();
  back();
  EXPECT_EQ(board->getKey(), "");
  for (int i = 0; i < 2; ++i) draw({4, 5, 6});
  EXPECT_EQ(pattern_lock::pattern(), "040506");
}

// Else a quick and right drawing lacks a dot when the program is busy, as it often is just after its return.
TEST_F(Lock, FollowsEveryMoveOfTheHandForAsLongAsAPatternCanBeDrawn) {
  constexpr auto kJoinsMoves = Qt::AA_CompressHighFrequencyEvents;
  const auto joinsMoves = [] { return QCoreApplication::testAttribute(kJoinsMoves); };
  const auto restore =
      qScopeGuard([former = joinsMoves()] { QCoreApplication::setAttribute(kJoinsMoves, former); });
  QCoreApplication::setAttribute(kJoinsMoves);  // as under X11
  begin();
  go({"安全与隐私", "未设置", "创建手势密码"});
  EXPECT_FALSE(joinsMoves());
  lock();
  main()->navigationController()->popToRootViewControllerAnimated(false);
  phone.advance(1);
  EXPECT_FALSE(joinsMoves()) << "the lock covers what has just gone";
  draw({1, 5, 9}, 1);
  EXPECT_TRUE(joinsMoves());
}

TEST_F(Lock, FourWrongDrawingsAreForgivenAndAfterTheFifthOnlyThePasswordHelps) {
  begin();
  pattern_lock::setPattern("010509");
  go({"安全与隐私", "已开启"});
  for (const bool givesUp : {false, true}) {
    lock();
    phone.tap(dot(5));
    for (const int left : {4, 3, 2, 1}) {
      draw({1, 2, 3}, 0.1);
      phone.keepPicture("lock-wrong");
      draw({1, 5, 9});  // too soon
      EXPECT_TRUE(phone.shows(QString("还可以输入%1次").arg(left)));
    }
    draw(givesUp ? QList{1, 5} : QList{1, 5, 9});
    EXPECT_EQ(isLocked(), givesUp);
  }
  phone.keepPicture("lock-password");
  back();
  EXPECT_TRUE(phone.shows("安全登录"));
  const View* const wayBack = phone.viewShowing("返回");
  EXPECT_TRUE(!wayBack ||
              wayBack->window() ==
                  main()->navigationController()->view()->window());  // that of the settings below
  typePassword("wrong");
  go({"确定"});
  EXPECT_TRUE(isLocked());
  clipboard::setText(LoopbackService::kPassword);
  phone.rightClick(ScreenDriver::middleOf(*phone.viewShowing("密码")));
  phone.advance(1);
  phone.tapText("粘贴");
  typePassword({});
  EXPECT_FALSE(isLocked());
  EXPECT_FALSE(pattern_lock::isOn());
  EXPECT_TRUE(phone.shows("未设置")) << "the lock's settings have left";
}

// No desktop answers here, as after a start with its secret service locked.
TEST_F(Lock, ThePasswordOpensItWhileItsPatternCannotBeReadAndChangesNothing) {
  begin();
  pattern_lock::setOn(true);
  DataUtil::clearGesturesFromKeyChain();
  for (int time = 0; time < 2; ++time) {
    minimiseAndRestore();
    phone.advance(0.5);
    ASSERT_TRUE(isLocked());
    EXPECT_TRUE(phone.shows("安全登录"));
    EXPECT_FALSE(phone.shows("返回"));
    phone.keepPicture("lock-unread");
    typePassword(LoopbackService::kPassword);
    ASSERT_FALSE(isLocked());
    EXPECT_TRUE(pattern_lock::isOn());
  }
  go({"安全与隐私", "已开启"});
  turn("开启手势密码保护");
  minimiseAndRestore();
  EXPECT_FALSE(isLocked());
  turn("开启手势密码保护");
  EXPECT_TRUE(pattern_lock::isOn());
}

TEST_F(Lock, FromItsFirstFrameNothingOfTheAccountShowsWhateverIsOpenOrOpensMeanwhile) {
  begin();
  lock();
  const QImage covered = phone.picture();
  phone.keepPicture("lock");
  draw({1, 5, 9});
  const std::function<void()> openers[] = {
      [] { AlertViewUtil::showAlertNoTitle("机密"); },
      [] {
        choice_sheet::show("机密", {{"复制", [] {}}});
      },
      [] { HPProgressHUD::showErrorWithStatus("机密", 1); },
      [this] {
        AppDelegate::shareDelegate().handleOpenUrl(QString("yw://?%1&%2").arg(atServer().account).arg(own));
      },
  };
  for (const auto& open : openers) {
    for (const bool isBefore : {true, false}) {
      if (isBefore) open();
      phone.advance(0.1);
      minimiseAndRestore();
      if (!isBefore) open();
      for (int frame = 0; frame < 4; ++frame, phone.advance(0.1)) ASSERT_EQ(phone.picture(), covered);
      draw({1, 5, 9});
      ASSERT_FALSE(isLocked());
      back();
    }
  }
}

TEST_F(Lock, AClickedNoticeOpensItsChatBelowItWhereNothingReachesBeforeThePattern) {
  begin();
  lock();
  const QImage covered = phone.picture();
  std::function<void()> click;
  desktop_notice::setPresenter([&](const auto& notice) { click = notice.opened; });
  postNotification(kApplicationWillResignActiveNotification);
  chenmoWrites("机密");
  desktop_notice::setPresenter({});
  postNotification(kApplicationDidBecomeActiveNotification);
  ASSERT_TRUE(click);
  click();
  for (int frame = 0; frame < 8; ++frame, phone.advance(0.1)) ASSERT_EQ(phone.picture(), covered);
  const auto chat = top();
  ASSERT_NE(chat, main());

  draw({1, 2, 3}, 0);  // the lock's own view rests now
  phone.tap({30, 42});
  phone.key(Qt::Key_Tab);
  phone.type("偷写");
  back();
  EXPECT_EQ(top(), chat);
  draw({1, 5, 9});
  EXPECT_TRUE(phone.shows("机密"));
  EXPECT_FALSE(phone.shows("偷写"));

  phone.tap({150, 545});
  phone.type("写到");
  lock();
  draw({1, 5, 9}, 0);
  EXPECT_TRUE(WindowStack::shared().firstResponder()) << "the caret is back before the lock has slid away";
  phone.type("一半");
  EXPECT_TRUE(phone.shows("写到一半"));
  retype("");
}

TEST_F(Lock, ItCoversPhotosAndPreviewsWhichAreGoneWhenThePasswordIsAsked) {
  begin();
  lock();
  const QImage covered = phone.picture();
  draw({1, 5, 9});
  const VBPhotoBrowser::Ptr above = browser();
  const auto photos = std::make_shared<VBPhotoBrowserDelegate>();
  photos->numberOfPhotosInPhotoBrowser = [](VBPhotoBrowser&) { return 1; };
  photos->photoAtIndex = [&](VBPhotoBrowser&, int) { return above->photoAtIndex(0); };
  for (const double shownFor : {0.1, 1.0}) {
    const auto shown = VBPhotoBrowser::showWithDelegate(photos, 0);
    phone.advance(shownFor);
    lock();
    EXPECT_EQ(phone.picture(), covered);
    draw({1, 5, 9});
    EXPECT_FALSE(isLocked());
  }
  main()->navigationController()->pushViewController(browser(), true);
  phone.advance(1);
  lock();
  EXPECT_EQ(phone.picture(), covered);
  go({"忘记手势密码？"});
  EXPECT_EQ(top(), main());

  go({"返回"});
  draw({1, 5, 9});
  const QString path = folders::caches() + "/机密.txt";
  files::writeAtomically(path, "salaries");
  router::previewFile(path);
  phone.advance(1);
  ASSERT_TRUE(phone.shows("机密"));
  lock();
  EXPECT_EQ(phone.picture(), covered);
  go({"忘记手势密码？"});
  typePassword(LoopbackService::kPassword);
  EXPECT_FALSE(phone.shows("机密"));
}

TEST_F(Lock, WhatLayBelowItDoesNotShowWhenTheServerEndsTheSession) {
  const std::function<void()> openers[] = {
      [] { AlertViewUtil::showAlertNoTitle("机密"); },
      [] {
        choice_sheet::show("机密", {{"复制", [] {}}});
      },
      [] { HPProgressHUD::showErrorWithStatus("机密", 60); },
  };
  for (const auto& open : openers) {
    begin();
    open();
    phone.advance(1);
    lock();
    MessageAck order;
    order.setCmd(5);
    order.mAck = 8;
    for (ClientSession* session : service.im.sessionsOf(own)) session->dismiss(order);
    for (int frame = 0; frame < 20; ++frame, phone.advance(0.05)) {
      const auto windows = WindowStack::shared().windows();
      const bool isCovered =
          std::ranges::any_of(windows, [](const auto& window) { return window->isBarrier; });
      ASSERT_TRUE(isCovered || !phone.shows("机密")) << frame;
    }
    go({"确定"});
  }
}

TEST_F(Lock, WhoTurnsAwayWhileSigningInFindsItOnTheWayBack) {
  pattern_lock::setPattern("010509");
  postNotification(kApplicationWillResignActiveNotification);
  signIn("linyue");
  postNotification(kApplicationDidBecomeActiveNotification);
  EXPECT_TRUE(isLocked());
}

TEST_F(Lock, KeepsThePasswordWhenItIsToldToHoweverItEnds) {
  const auto lockThatResets = [this](bool resets) {
    lock();
    for (const auto& window : WindowStack::shared().windows()) {
      const auto stack = std::dynamic_pointer_cast<NavigationController>(window->rootViewController());
      auto* screen =
          stack ? dynamic_cast<UnlockSignalPassController*>(stack->topViewController().get()) : nullptr;
      if (screen) screen->needResetKeepPassword = resets;
    }
  };
  for (const bool resets : {false, true}) {
    begin();
    const QString name = Accountx::currentAccount()->name();
    lockThatResets(resets);
    sendAway("linyue", 5);
    go({"确定"});
    EXPECT_EQ(Accountx::savedAccountWithName(name)->keepPassword(), resets);
  }

  begin();
  const auto saved = Accountx::savedAccountWithName(Accountx::currentAccount()->name());
  saved->setKeepPassword(false);
  saved->saveToFile();
  lockThatResets(true);
  go({"忘记手势密码？"});
  typePassword(LoopbackService::kPassword);
  EXPECT_FALSE(isLocked());
  EXPECT_TRUE(Accountx::savedAccountWithName(saved->name())->keepPassword());
}

TEST_F(Lock, AKeptPasswordIsNoWayAroundIt) {
  begin();
  lock();
  sendAway("linyue", 8);
  go({"确定"});
  ASSERT_FALSE(isLocked());
  phone.tapText("登录");
  while (!main()) phone.advance(1 / 60.0);
  EXPECT_TRUE(isLocked());
  phone.advance(1);
  main()->dismissSelfAnimated(false);
  phone.advance(1);
  signIn("linyue");
  EXPECT_FALSE(isLocked()) << "who knows the password may remove the pattern anyway";
}

}  // namespace
