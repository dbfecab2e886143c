#include "api/account_events.h"
#include "api/request_log.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "api/shell.h"
#include "api/shell_screen.h"
#include "app/app_context_delegate_object.h"
#include "app/app_test.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/tab_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/tree/application_notices.h"
#include "protocol/codec/records/app_login_result.h"
#include "protocol/session/session_context.h"
#include "store/account/account_store.h"
#include "store/conversations/recent_chat.h"
#include "store/conversations/single_chat.h"
#include "store/receiving/un_recv_message_list.h"
#include "support/file_search.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/people/person_popup.h"
#include "utilities/data_util.h"
#include "utilities/utility.h"

#include <QRegularExpression>
#include <QScopedValueRollback>

namespace {

// A tab that notes what it is told.
class NotingTab final : public ViewController, public ShellScreen {
 public:
  void refreshDidBegin() override { notes.append("refresh"); }
  void refreshDidEnd(bool succeeded) override { notes.append(succeeded ? "done" : "failed"); }
  void showConnectState(int state) override { notes.append(QString::number(state)); }
  void tabPressedAgain() override { notes.append("again"); }
  QStringList notes;
};

class MainControllerTest : public AppTest {
 protected:
  MainControllerTest() {
    router::contacts.with([this] { return tab = std::make_shared<NotingTab>(); });
  }
  ~MainControllerTest() override { UserDefaults::standard().remove(kOpenGesturesPasswordKey); }

  static void lock() {
    UserDefaults::standard().set(kOpenGesturesPasswordKey, QString("on"));
    router::lockScreen.with([] { return std::make_shared<ViewController>(); });
    AppDelegate::shareDelegate().lock().validateShowLockScreen();
    EXPECT_TRUE(isCovered());
    UserDefaults::standard().remove(kOpenGesturesPasswordKey);
  }
  static bool isCovered() { return AppDelegate::shareDelegate().lock().isOverlayWindowShow(); }
  // Of the server of messages the client hears that it is to go; the others hear it from the client.
  void expectLeft() {
    EXPECT_TRUE(service.app.sessionsOf(idOf("linyue")).isEmpty());
    EXPECT_TRUE(service.mail.sessionsOf(idOf("linyue")).isEmpty());
  }
  // Reads the alert with that text, and taps it away.
  void expectOnce(const char* textKey) {
    const QString text = localized(textKey);
    EXPECT_EQ(phone.texts().filter(text).size(), 1) << phone.texts().join(" | ").toStdString();
    phone.tapText(localized("confirm"));
    phone.advance(1);
    EXPECT_FALSE(phone.shows(text));
  }

  std::shared_ptr<NotingTab> tab;

 private:
  // The next test finds the program's own screens.
  QScopedValueRollback<router::Route<>> contacts_{router::contacts}, lockScreen_{router::lockScreen};
};

}  // namespace

TEST_F(MainControllerTest, ASignedInUserSeesThreeTabsWithinASecondAndLeavesNothingBehind) {
  signIn("linyue");
  ASSERT_TRUE(main());
  for (const char* title : {"消息", "更多"}) EXPECT_TRUE(phone.shows(title)) << title;
  EXPECT_EQ(Accountx::currentAccount()->person()->name(), "林悦");
  EXPECT_EQ(Accountx::currentAccount()->person()->state(), 3);
  EXPECT_TRUE(UserDefaults::standard().flag(LoginService::kAutoLoginKey));

  phone.tapText("更多");
  phone.keepPicture("main-more");
  phone.wheel({160, 300}, {0, -400});
  phone.advance(1);
  phone.tapText(localized("logoutAccount"));
  phone.advance(1);
  phone.tapText(localized("cancel"));
  phone.advance(1);
  ASSERT_TRUE(main());
  phone.tapText(localized("logoutAccount"));
  phone.advance(1);
  phone.tapText(localized("logout"));
  phone.advance(2);
  EXPECT_FALSE(main());
  EXPECT_TRUE(form());
  EXPECT_TRUE(service.im.sessionsOf(idOf("linyue")).isEmpty());
  EXPECT_FALSE(UserDefaults::standard().flag(LoginService::kAutoLoginKey));
  EXPECT_TRUE(Accountx::currentAccount()->name().isEmpty());

  signIn("suqing");
  ASSERT_TRUE(main());
  EXPECT_EQ(Accountx::currentAccount()->person()->personId(), idOf("suqing"));
  EXPECT_TRUE(accountStore().path().contains("/suqing@"));
}

TEST_F(MainControllerTest, TheRefreshAfterALoginAsksInItsOrderAndEndsWithTheServersAnswers) {
  QList<int> asked;
  network.fate = [&asked](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    if (isFromClient && header && !asked.contains(header->mCmd)) asked.append(header->mCmd);
    return LoopbackNetwork::Copies{0};
  };
  signIn("linyue");
  asked.removeIf([](int cmd) { return cmd == 10 || cmd >= 30000; });  // of the other two sessions
  asked.removeAll(67);  // only from a directory that is there already
  const QList<int> refresh{88, 94, 174, 202, 78, 80, 57, 124, 104, 176, 186, 168, 172, 217, 131, 211, 151};
  EXPECT_EQ(asked.mid(asked.indexOf(88), refresh.size()), refresh);
  phone.advance(2);
  ASSERT_TRUE(tab->notes.contains("refresh"));
  EXPECT_EQ(tab->notes.filter(QRegularExpression("refresh|done|failed")).join(' '), "refresh done");
  tab->notes.clear();
  Shell::shared()->refresh();
  EXPECT_TRUE(Shell::shared()->isRefreshing());
  phone.advance(2);
  EXPECT_EQ(tab->notes, QStringList("done"));
}

// What the server says when it ends a session.
TEST_F(MainControllerTest, AForcedLogoutSaysWhyOnceAndLeadsToTheLoginScreen) {
  const struct {
    quint32 code;
    const char* text;
    bool forgetsAccount;
  } kCases[] = {
      {3, "kLogoutTypeAccountDeleted", true},
      {4, "loginYarrowenFirbid", true},
      {9, "loginMobileForbid", true},
      {5, "kLogoutTypePasswordChanged", false},
      {6, "otherLogin", false},
      {8, "otherLogin", false},
  };
  for (const bool isLocked : {false, true}) {
    for (const auto& [code, text, forgetsAccount] : kCases) {
      SCOPED_TRACE(code);
      signIn("linyue");
      ASSERT_TRUE(main());
      const QString account = Accountx::currentAccount()->account();
      if (isLocked) lock();
      sendAway("linyue", code);
      EXPECT_FALSE(main());
      EXPECT_FALSE(isCovered());
      expectLeft();
      expectOnce(text);
      EXPECT_EQ(Accountx::savedAccountWithName(account) == nullptr, forgetsAccount);
    }
  }
}

// A session that comes back meets a server that has changed its mind.
TEST_F(MainControllerTest, ARefusedReturnSaysWhyOnceAndLeadsToTheLoginScreen) {
  const struct {
    quint32 answer;
    const char* text;
    bool waitsForTap;
  } kCases[] = {
      {0, "kLogoutTypePasswordChanged", true},
      {2, "kLogoutTypeAccountDeleted", false},
      {3, "loginYarrowenFirbid", false},
      {6, "loginTimeLimited", true},
      {7, "loginIPLimited", true},
      {8, "loginNeedUpdate", true},
      {9, "loginMobileForbid", false},
      {15, "otherLogin", false},
  };
  for (const bool isLocked : {false, true}) {
    for (const auto& [answer, text, waitsForTap] : kCases) {
      SCOPED_TRACE(answer);
      signIn("linyue");
      ASSERT_TRUE(main());
      if (isLocked) lock();
      service.im.loginAnswer = answer;
      service.restart();
      phone.advance(70);
      EXPECT_EQ(main() != nullptr, waitsForTap);
      EXPECT_EQ(isCovered(), waitsForTap && isLocked) << "what is locked stays so";
      expectLeft();
      expectOnce(text);
      EXPECT_FALSE(main());
      EXPECT_FALSE(isCovered());
      service.im.loginAnswer.reset();
    }
  }
}

TEST_F(MainControllerTest, AMinuteWithoutTheServerIsToldAndLosesNothing) {
  signIn("linyue");
  phone.advance(5);
  tab->notes.clear();
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  phone.advance(5);
  phone.advance(60);
  EXPECT_TRUE(tab->notes.contains("0"));
  EXPECT_FALSE(tab->notes.contains("3"));
  EXPECT_EQ(Accountx::currentAccount()->person()->state(), 0);

  int logins = 0;
  network.fate = [&logins](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    if (isFromClient && header && header->mCmd == 3) ++logins;
    return LoopbackNetwork::Copies{0};
  };
  phone.advance(40);
  EXPECT_EQ(logins, 1);
  EXPECT_EQ(tab->notes.filter("3").size(), 1) << tab->notes.join(' ').toStdString();
  EXPECT_EQ(Accountx::currentAccount()->person()->state(), 3);
  EXPECT_TRUE(main());
}

TEST_F(MainControllerTest, ADayThatBeginsWhileNoTimerRunsIsNoticedAndSoIsAnotherTimeZone) {
  signIn("linyue");
  int days = 0;
  const auto noting =
      observe(kApplicationSignificantTimeChangeNotification, [&days](const Notification&) { ++days; });
  const QDateTime midnight = phone.clock.now().date().addDays(1).startOfDay();
  RequestLog log(network, CommandTable::imServer());
  phone.clock.setSince1970(double(midnight.toSecsSinceEpoch()) + 1);
  phone.advance(61);
  EXPECT_EQ(days, 1);
  EXPECT_TRUE(log.take().contains(RequestLog::Request{211, wire::bytes(0u, 0u)})) << "what has been missed";

  const QByteArray home = qgetenv("TZ");
  qputenv("TZ", "UTC-14");
  phone.advance(61);
  EXPECT_EQ(days, 2) << "rows show the time of the place";
  home.isNull() ? qunsetenv("TZ") : qputenv("TZ", home);
  phone.advance(61);
}

TEST_F(MainControllerTest, LoginsThatKeepFailingAskForTheServersAnewUntilOneGetsThrough) {
  signIn("linyue");
  bool isDown = true;
  int lookups = 0;
  network.fate = [&](bool isFromClient, const QByteArray& datagram) {
    const auto header = Messagex::fastParseWithData(datagram);
    const bool isRoute = header && (header->mCmd == 222 || header->mCmd == 223);
    lookups += isRoute && isFromClient;
    return isDown && !isRoute ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  phone.clock.advance(240);
  EXPECT_GE(lookups, 2);
  EXPECT_LE(lookups, 8) << "it waits in between";
  isDown = false;
  phone.clock.advance(60);
  EXPECT_TRUE(Accountx::currentAccount()->person()->isOnline());
}

TEST_F(MainControllerTest, WhoHasNoAccessAnyMoreIsToldAndSignedOut) {
  signIn("linyue");
  Shell::shared()->showNoYarrowenWAccess();
  phone.advance(1);
  expectOnce("您输入的帐号不存在！");
  EXPECT_FALSE(main());
}

TEST_F(MainControllerTest, AWholeSessionLeavesThePasswordInNoFileAndNoLog) {
  signIn("linyue", "wrong-0815");
  phone.tapText(localized("confirm"));
  phone.advance(1);
  signIn("linyue");
  ASSERT_TRUE(main());
  service.restart();
  phone.advance(70);
  EXPECT_EQ(Accountx::currentAccount()->person()->state(), 3);
  sendAway("linyue", 5);
  UserDefaults::standard().synchronize();

  QStringList secrets{"wrong-0815"};
  for (const QString& password : {QString("wrong-0815"), QString(LoopbackService::kPassword)}) {
    secrets += {Utility::md5(password), Utility::md5(password).toLower()};
  }
  EXPECT_NE(filesHolding({"Login answered"}, folders::caches()), QStringList()) << "the log of this session";
  EXPECT_EQ(filesHolding(secrets, folders::home()), QStringList());
}

TEST_F(MainControllerTest, TheFirstTabCountsWhatIsUnread) {
  signIn("linyue");
  const auto unread = [this](int count) {
    accountStore().save([count](SaveContext& save) {
      auto* chat = save.first<SingleChat>();
      if (!chat) chat = save.create<SingleChat>();
      chat->setUnReadNum(count);
      RecentChat::updateOrCreateWithChat(chat, save);
    });
    phone.settle();
  };
  unread(99);
  EXPECT_TRUE(phone.texts().contains("99"));
  phone.keepPicture("main-badge");
  unread(100);
  EXPECT_TRUE(phone.texts().contains("99+"));
  unread(0);
  EXPECT_FALSE(phone.texts().contains("0"));

  // One more comes while it is being dragged away.
  unread(41);
  const QPointF home = ScreenDriver::middleOf(*phone.viewShowing("41"));
  phone.press(home);
  phone.move(home - QPointF(0, 30));
  unread(42);
  phone.move(home - QPointF(0, 100));
  ASSERT_TRUE(phone.viewShowing("42"));
  EXPECT_NEAR(ScreenDriver::middleOf(*phone.viewShowing("42")).y(), home.y() - 100, 1);
  phone.release();
  phone.advance(1);
  EXPECT_EQ(accountStore().main().first<SingleChat>()->unReadNum(), 0);
}

TEST_F(MainControllerTest, AClickOnTheUnreadCountIsOneOnItsTab) {
  signIn("linyue");
  accountStore().save([](SaveContext& save) {
    auto* chat = save.create<SingleChat>();
    chat->setUnReadNum(41);
    RecentChat::updateOrCreateWithChat(chat, save);
  });
  phone.settle();
  main()->setSelectedIndex(1);
  phone.advance(1);
  QList<int> pressed;
  const auto press = main()->tabBar()->pressed;
  main()->tabBar()->pressed = [&](int index) {
    pressed.append(index);
    press(index);
  };
  const QPointF count = ScreenDriver::middleOf(*phone.viewShowing("41"));
  phone.press(count);
  for (const int way : {1, 2, 3}) phone.move(count + QPointF(way, 0));  // the hand isn't quite still
  phone.release();
  phone.tap(count + QPointF(3, 0));  // who clicks twice means it once
  phone.advance(1);
  EXPECT_EQ(pressed, QList<int>{0});
  EXPECT_EQ(main()->selectedIndex(), 0);
  EXPECT_TRUE(phone.shows("41"));
  main()->tabBar()->pressed = press;
}

TEST_F(MainControllerTest, AnAddressOpensAPersonsCardNowOrAfterTheNextLogin) {
  QList<qint64> opened;
  const QScopedValueRollback card(router::openPersonCard);
  router::openPersonCard.with([&](Person* person) {
    opened.append(person->personId());
    return std::make_shared<ViewController>();
  });
  AppDelegate& program = AppDelegate::shareDelegate();
  const qint64 id = idOf("linyue");
  const QString address = QString("yarrowenw://person?linyue%40%1&%2").arg(Organisation::kDomain).arg(id);
  EXPECT_FALSE(program.handleOpenUrl("yarrowenw://person"));
  EXPECT_FALSE(program.handleOpenUrl("yarrowenw://person?linyue"));
  EXPECT_FALSE(program.handleOpenUrl(address));
  signIn("linyue");
  phone.advance(1);
  EXPECT_EQ(opened, QList<qint64>{id});
  person_popup::show(accountStore().main().first<Person>({"personId = %u", idOf("malong")}));
  phone.advance(1);
  ASSERT_TRUE(phone.shows("通话"));
  EXPECT_TRUE(program.handleOpenUrl(address));
  phone.advance(1);
  EXPECT_EQ(opened.size(), 2);
  EXPECT_FALSE(phone.shows("通话")) << "it would lie above the card";
  EXPECT_FALSE(program.handleOpenUrl("yarrowenw://person?nobody&1"));
}

TEST_F(MainControllerTest, WhoTurnsAwayFindsTheLockScreenOnTheWayBack) {
  router::lockScreen.with([] { return std::make_shared<ViewController>(); });
  const auto leaveAndReturn = [this] {
    postNotification(kApplicationWillResignActiveNotification);
    phone.advance(1);
    postNotification(kApplicationDidBecomeActiveNotification);
    phone.advance(1);
  };
  UserDefaults::standard().set(kOpenGesturesPasswordKey, QString("on"));
  leaveAndReturn();
  EXPECT_FALSE(isCovered()) << "nobody is signed in";
  signIn("linyue");
  leaveAndReturn();
  EXPECT_TRUE(isCovered());
  leaveAndReturn();
  AppDelegate::shareDelegate().lock().dismissOverWindow();
  phone.advance(1);
  EXPECT_FALSE(isCovered());
  EXPECT_EQ(WindowStack::shared().keyWindow(), AppDelegate::shareDelegate().window());
  UserDefaults::standard().remove(kOpenGesturesPasswordKey);
  leaveAndReturn();
  EXPECT_FALSE(isCovered());
}

// Announcements name people, so they wait for a directory.
TEST_F(MainControllerTest, AnnouncementsAreAskedForOnceThereAreColleagues) {
  static int syncs = 0;
  account_events::canSyncAnnouncements.add([](const Accountx::Ptr&) { ++syncs; });
  signIn("gaofei");
  phone.advance(3);
  const auto keepPersons = [](int count) {
    accountStore().save([count](SaveContext& save) {
      const auto persons = save.find<Person>({}, "personId");
      for (int i = count; i < persons.size(); ++i) save.remove(persons[i]);
      for (auto i = persons.size(); i < count; ++i) save.create<Person>();
    });
  };
  const auto appServer = AppContextDelegateObject::make({});
  const auto session = appServer->sessionDelegate().lock();
  auto& context = SessionContext::contextWithIdentifier(kAppServerContext);
  const auto answer = std::make_shared<AppLoginResult>();

  syncs = 0;
  keepPersons(2);
  EXPECT_FALSE(session->didLoginWithResult(context, answer)) << "refused";
  EXPECT_EQ(syncs, 0);
  answer->mAck = 1;
  EXPECT_TRUE(session->didLoginWithResult(context, answer));
  EXPECT_EQ(syncs, 1);

  keepPersons(1);
  EXPECT_TRUE(session->didLoginWithResult(context, answer));
  EXPECT_EQ(syncs, 1);
  keepPersons(2);
  appServer->directoryDidLoad();
  appServer->directoryDidLoad();
  EXPECT_EQ(syncs, 2) << "the last login had no directory yet";
}
