#include "api/account_events.h"
#include "api/requests/ws_chat_req.h"
#include "api/services/login/recent_logins.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "app/login/logo_controller.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/base/reachability.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/editing/text_field.h"
#include "platform/views/text/label.h"
#include "protocol/codec/records/login_result.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/session_context_controller.h"
#include "service/sessions/loopback_network.h"
#include "service/web/http_server.h"
#include "store/account/account_store.h"
#include "store/account/system_setting.h"
#include "support/built_program.h"
#include "support/file_search.h"
#include "support/full_disk.h"
#include "support/screen_driver.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/device.h"
#include "utilities/files.h"
#include "utilities/theme.h"
#include "utilities/utility.h"

#include <gtest/gtest.h>
#include <QCoreApplication>
#include <QDir>

namespace {

const QString kName = "linyue@yunshan.example";
const QString kPassword = "Apfel-7531";

// The login screen in front of the loopback service.
class LoginScreen : public testing::Test {
 protected:
  struct Toasts : Shell {
    void showNetWorkToast() override { AlertViewUtil::showNetWorkToast(); }
  };

  LoginScreen() {
    accountStore().close();
    for (const QString& folder : {folders::documents(), folders::conf()}) {
      QDir(folder).removeRecursively();
      QDir().mkpath(folder);
    }
    for (const QString& key : {LoginService::kAutoLoginKey, kSkinSetting}) settings.remove(key);
    settings.set(Accountx::kServerHost, QString("127.0.0.1"));
    settings.set(Accountx::kServerPort, QString::number(service.routePort()));
    Shell::install(std::make_shared<Toasts>());
    SingletonObject::setQNetWorkStatus(1);
    SessionContext::setNetWorkStatus(1);
    SessionContextController::configWServerSessionContext(
        {}, [](SessionContext&, const SessionUserPtr& user, bool clears) {
          const auto& servers = ServerInfo::shareInstance();
          WSChatReq::shareReq().login(user->name(), user->password(), servers.hostAtIndex(0),
                                      servers.portAtIndex(0), 19, 2, "device", 0, true, false, clears, 0);
        });
    loadKeychain();
    open();
  }
  ~LoginScreen() override {
    SessionContext::contextWithIdentifier(kWServerContext).cancelAndWait();
    LoginService::doSomethingWhenDidLogout();
    LoginService::cleanupWhenBackToLoginView();
    HPProgressHUD::dismiss();
    TQAlertView::dismissAllAlertview();
    phone.advance(3);
    accountStore().close();
    Shell::install(nullptr);
    settings.remove(Accountx::kServerHost);
    settings.remove(Accountx::kServerPort);
  }

  // Without a desktop the answer is that there is none; it comes from the event loop.
  static void loadKeychain() {
    static bool isLoaded = false;
    if (isLoaded) return;
    Keychain::shared().load();
    Keychain::shared().whenLoaded([] { isLoaded = true; });
    while (!isLoaded) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents, 100);
  }
  // As the program does at its start.
  void open() {
    if (screen) screen->dismissViewControllerAnimated(false);
    phone.advance(0.5);
    screen = LogoController::withMainView([this](LogoController&, bool refreshes) {
      ++mainViews;
      hasRefreshed = refreshes;
      return std::make_shared<ViewController>();
    });
    phone.show(NavigationController::withRoot(screen));
    phone.advance(0.5);
  }
  void signIn(const QString& name, const QString& password) {
    for (const char* old : {"帐号", "密码"}) field(old)->setText("");
    phone.tapView(*field("帐号"));
    phone.type(name);
    phone.tapView(*field("密码"));
    phone.type(password);
    phone.key(Qt::Key_Return);
    phone.advance(1);
  }
  TextField* field(const QString& placeholder) const { return find(screen->view().get(), placeholder); }
  static TextField* find(View* view, const QString& placeholder) {
    if (auto* field = dynamic_cast<TextField*>(view); field && field->placeholder() == placeholder)
      return field;
    for (const auto& below : view->subviews()) {
      if (auto* found = find(below.get(), placeholder)) return found;
    }
    return nullptr;
  }
  // No half: no account, no store of one, no main screen.
  void expectNobody() {
    EXPECT_EQ(mainViews, 0);
    EXPECT_EQ(Accountx::currentAccount()->name(), "");
    EXPECT_FALSE(settings.flag(LoginService::kAutoLoginKey));
    EXPECT_NE(SessionContext::contextWithIdentifier(kWServerContext).connectState(),
              SessionContext::kConnected);
  }

  ScreenDriver phone;
  LoopbackService service{LoopbackService::kPort, "127.0.0.1", kPassword};
  LoopbackNetwork network{service};
  UserDefaults& settings = UserDefaults::standard();
  std::shared_ptr<LogoController> screen;
  int mainViews = 0;
  bool hasRefreshed = false;
};

}  // namespace

TEST_F(LoginScreen, OpensTheAccountsStoreAndKeepsThePasswordInNoFile) {
  phone.keepPicture("login");
  signIn(QString(" LinYue＠yunshan。example") + QChar(0x200B) + QChar(0xA0), kPassword);  // typed, or copied
  EXPECT_EQ(mainViews, 1);
  EXPECT_TRUE(hasRefreshed);
  const auto account = Accountx::currentAccount();
  ASSERT_TRUE(account->person());
  EXPECT_EQ(account->person()->account(), kName);
  EXPECT_TRUE(account->setting() && account->setting()->messageSync());
  EXPECT_EQ(recent_logins::names(), QStringList{kName});

  const QString digest = Utility::md5(kPassword);
  EXPECT_EQ(Keychain::shared().text(kKeychainService, kName), digest);
  settings.synchronize();
  EXPECT_EQ(filesHolding({kPassword, digest, digest.toLower()}, folders::home()), QStringList());
}

TEST_F(LoginScreen, TellsWhatIsWrongAndSignsNobodyIn) {
  signIn(kName, "wrong");
  EXPECT_TRUE(phone.tapText("帐号或密码错误！"));
  EXPECT_EQ(field("密码")->text(), "");
  expectNobody();
  TQAlertView::dismissAllAlertview();
  phone.advance(1);
  EXPECT_TRUE(field("密码")->isFirstResponder());  // the next try needs no mouse

  // A name becomes a folder.
  signIn("../x", kPassword);
  EXPECT_TRUE(phone.shows("帐号或密码错误！"));
  expectNobody();
  TQAlertView::dismissAllAlertview();
  phone.advance(1);
  EXPECT_FALSE(QFileInfo::exists(folders::documents() + "/../x"));

  // Nothing that arrives could be kept: a file lies where the account's folder should be.
  files::writeAtomically(folders::documents() + '/' + kName, "x");
  signIn(kName, kPassword);
  phone.advance(2);
  EXPECT_TRUE(phone.shows("登录失败，本机数据无法打开！"));
  expectNobody();
  TQAlertView::dismissAllAlertview();
  phone.advance(1);

  const FullDisk full;
  signIn(kName, kPassword);
  phone.advance(2);
  EXPECT_TRUE(phone.shows("登录失败，请检查存储空间！"));
  expectNobody();
}

TEST_F(LoginScreen, APasswordThatIsTypedAgainBehindAMendedNameCountsAlone) {
  signIn("linyeu@yunshan.example", kPassword);
  EXPECT_TRUE(phone.shows("登录失败！"));
  TQAlertView::dismissAllAlertview();
  phone.advance(1);
  phone.tapView(*field("帐号"));
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.type(kName);
  phone.key(Qt::Key_Tab);
  phone.type(kPassword);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(mainViews, 1) << phone.texts().join(" | ").toStdString();
}

TEST_F(LoginScreen, TabSelectsAPasswordSoThatItIsTypedAnew) {
  phone.tapView(*field("帐号"));
  phone.type("linyeu@yunshan.example");
  phone.key(Qt::Key_Tab);
  phone.type(kPassword);
  phone.key(Qt::Key_Backtab);
  phone.key(Qt::Key_A, Qt::ControlModifier);
  phone.type(kName);
  phone.key(Qt::Key_Tab);
  phone.type(kPassword);
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_EQ(mainViews, 1) << phone.texts().join(" | ").toStdString();
}

TEST_F(LoginScreen, SaysWithinItsTimeThatNobodyAnswers) {
  const QString host = settings.text(Accountx::kServerHost);
  settings.remove(Accountx::kServerHost);
  signIn(kName, kPassword);
  EXPECT_TRUE(phone.shows("填写服务器地址"));
  TQAlertView::dismissAllAlertview();
  phone.advance(1);
  settings.set(Accountx::kServerHost, host);

  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  signIn(kName, kPassword);
  phone.advance(7);
  EXPECT_TRUE(phone.shows("请稍候..."));
  phone.advance(2.5);
  EXPECT_TRUE(phone.shows("连接服务器失败！"));
  expectNobody();
  phone.advance(10);
  EXPECT_TRUE(phone.shows("连接服务器失败！")) << "who has looked away meanwhile still reads it";
  phone.key(Qt::Key_Return);
  phone.advance(1);
  EXPECT_FALSE(phone.shows("连接服务器失败！"));

  // The route server answers, the message server doesn't.
  network.fate = [](bool, const QByteArray& datagram) {
    return datagram.size() == 432 ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  signIn(kName, kPassword);
  phone.advance(21.5);
  EXPECT_TRUE(phone.shows("连接服务器失败！"));
  expectNobody();

  phone.key(Qt::Key_Return);
  phone.advance(1);
  network.fate = {};
  signIn(kName, kPassword);
  EXPECT_EQ(mainViews, 1);
}

TEST_F(LoginScreen, LeadsEachAnswerToItsText) {
  struct Case {
    quint32 answer;
    const char* text;
    bool isGone;  // the account goes from this phone
  };
  const Case cases[] = {
      {2, "帐号已删除！", true},
      {3, "您没有使用权限！", true},
      {9, "您没有手机登录权限！", true},
      {6, "当前时间不允许登录！", false},
      {7, "当前网络地址不允许登录！", false},
      {8, "版本过低，请更新！", false},
      {15, "您的帐号已在别处登录！", false},
      {5, "登录失败！", false},
  };
  network.fate = [](bool, const QByteArray& datagram) {
    return datagram.size() == 432 ? LoopbackNetwork::Copies{} : LoopbackNetwork::Copies{0};
  };
  for (const Case& row : cases) {
    SCOPED_TRACE(row.answer);
    auto account = std::make_shared<Accountx>();
    account->setAccount(kName);
    account->setName(kName);
    account->saveToFile();
    recent_logins::put(kName);
    signIn(kName, kPassword);
    auto answer = std::make_shared<LoginResult>();
    answer->mAck = row.answer;
    SessionContext::contextWithIdentifier(kWServerContext).notifyDidLoginWithResult(answer);
    phone.advance(1);
    EXPECT_TRUE(phone.shows(row.text));
    EXPECT_FALSE(HPProgressHUD::isVisible());
    EXPECT_EQ(Accountx::savedAccountWithName(kName) == nullptr, row.isGone);
    EXPECT_EQ(recent_logins::names().isEmpty(), row.isGone);
    expectNobody();
    TQAlertView::dismissAllAlertview();
    phone.advance(1);
  }
}

TEST_F(LoginScreen, BarsWhoIsWelcomeOnlyToReadFromTheFirstLoginOn) {
  service.im.loginAnswer = 4;
  signIn(kName, kPassword);
  ASSERT_EQ(mainViews, 1);
  EXPECT_TRUE(Accountx::currentAccount()->person()->personState() & kStateNoChat);
}

TEST_F(LoginScreen, TellsOfAVersionThatIsNewerThanThisOneDownToItsBuild) {
  Reachability::fix(NetworkKind::kWifi);
  HttpServer store;
  const SiteSettingsOverride address(OtherBussiness::kStoreLookupUrl, store.url("/lookup").toString());
  const QString own = application::appVersion();
  const struct {
    QString newest;
    bool isTold;
  } cases[] = {{own, false}, {application::shortVersion(), false}, {own + ".1", true}, {"99.0", true}};
  for (const auto& [newest, isTold] : cases) {
    store.answer("/lookup", [newest](auto&) {
      return HttpServer::json(
          {{"resultCount", 1}, {"results", QJsonArray{QJsonObject{{"version", newest}}}}});
    });
    const auto asked = store.requests.size();
    open();
    const OperationQueue& lookups = ThreadManager::getInstance().otherOperQueue();
    ASSERT_TRUE(BuiltProgram::waitUntil([&] { return lookups.operationCount() == 0; }));
    phone.settle();
    EXPECT_EQ(store.requests.size(), asked + 1);
    EXPECT_EQ(phone.shows("有新版本"), isTold) << newest.toStdString();
  }
}

TEST_F(LoginScreen, KnowsWhoWasHere) {
  signIn(kName, kPassword);
  ASSERT_EQ(mainViews, 1);
  // The next start goes straight in, without any server.
  SessionContext::contextWithIdentifier(kWServerContext).cancelAndWait();
  network.fate = [](bool, const QByteArray&) { return LoopbackNetwork::Copies{}; };
  Accountx::setCurrentAccount(nullptr);
  static QString opened;  // the event outlives the test
  opened.clear();
  account_events::didOpenStore.add([](const Accountx::Ptr& account) { opened = account->name(); });
  open();
  EXPECT_EQ(mainViews, 2);
  EXPECT_FALSE(hasRefreshed);
  EXPECT_EQ(opened, kName) << "services hear of the store as at any login";
  EXPECT_FALSE(Accountx::currentAccount()->lastCloseBanner().isValid()) << "not 1970, after the file";
  EXPECT_TRUE(Accountx::currentAccount()->person());
  network.fate = {};

  EXPECT_FALSE(field("帐号")) << "nobody needs the form yet";

  // After signing out the dots stand for the password, until the first key.
  LoginService::doSomethingWhenDidLogout();
  LoginService::cleanupWhenBackToLoginView();
  screen->dismissViewControllerAnimated(false);
  phone.advance(0.5);
  ASSERT_TRUE(field("帐号"));
  EXPECT_EQ(field("帐号")->text(), kName);
  open();
  EXPECT_EQ(mainViews, 2);
  EXPECT_EQ(field("帐号")->text(), kName);
  EXPECT_EQ(field("密码")->text().size(), 8);
  phone.tapText("登录");
  phone.advance(1);
  EXPECT_EQ(mainViews, 3);

  LoginService::doSomethingWhenDidLogout();
  LoginService::cleanupWhenBackToLoginView();
  for (const char* name : {"chenmo@yunshan.example", "a.very.long.name.for.one.person@yunshan.example"})
    recent_logins::put(name);
  settings.set(kSkinSetting, QString("green"));
  open();
  phone.tapView(*field("密码"));
  phone.type("x");
  EXPECT_EQ(field("密码")->text(), "x");
  phone.advance(0.5);
  phone.keepPicture("login-green-typing");
  settings.set(kSkinSetting, QString("purple"));
  open();
  phone.tap({280, 286});
  phone.advance(0.5);
  phone.keepPicture("login-purple-names");
  phone.key(Qt::Key_Escape);
  EXPECT_FALSE(phone.shows("chenmo@yunshan.example"));
  phone.tap({280, 286});
  phone.advance(0.5);
  EXPECT_TRUE(phone.tapText("chenmo@yunshan.example"));
  phone.advance(0.5);
  EXPECT_EQ(field("帐号")->text(), "chenmo@yunshan.example");
  EXPECT_EQ(field("密码")->text(), "");
  phone.type("x");
  EXPECT_EQ(field("密码")->text(), "x") << "the list has given the caret back";
  settings.set(kSkinSetting, QString("pink"));
  open();
  phone.keepPicture("login-pink");
}

TEST_F(LoginScreen, TellsTheAccountsOfOnePersonApart) {
  const QStringList names{"wangxiaoming@yunshan.example", "wangxiaoming@yunshan-sh.example"};
  for (const QString& name : names + QStringList(kName)) recent_logins::put(name);
  open();
  phone.tap({280, 286});
  phone.advance(0.5);
  for (const QString& name : names) {
    const auto* shown = dynamic_cast<const Label*>(phone.viewShowing(name));
    ASSERT_TRUE(shown);
    EXPECT_FALSE(shown->isTruncated()) << qPrintable(name);
  }
}
