#include "app/app_delegate.h"

#include "api/account_events.h"
#include "api/registrations.h"
#include "api/requests/comm_manager.h"
#include "api/requests/mail_server_req.h"
#include "api/router.h"
#include "api/services/login/login_service.h"
#include "api/services/login/recent_logins.h"
#include "api/singleton_object.h"
#include "app/app_shell.h"
#include "app/login/gd_guide_view_controller.h"
#include "app/login/logo_controller.h"
#include "app/session_setup.h"
#include "app/tabs/main_controller.h"
#include "app/warm_up.h"
#include "chat/chat_screens.h"
#include "chat/media/browser/vb_photo_browser.h"
#include "contacts/contacts_screens.h"
#include "contacts/groups/group_screens.h"
#include "directory/person.h"
#include "feed/feed_screens.h"
#include "files/files_screens.h"
#include "notices/notices_screens.h"
#include "platform/base/clock.h"
#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/base/localized.h"
#include "platform/base/reachability.h"
#include "platform/base/rolling_log.h"
#include "platform/base/secret_service.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/device/desktop_lock.h"
#include "platform/device/desktop_notice.h"
#include "platform/device/memory_monitor.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/text/font.h"
#include "platform/views/tree/application_notices.h"
#include "platform/views/tree/screen.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/network/traffic.h"
#include "protocol/session/session_context.h"
#include "protocol/session/session_context_controller.h"
#include "settings/settings_screens.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/person_popup.h"
#include "utilities/data_util.h"
#include "utilities/device.h"
#include "utilities/emoticon_manager.h"
#include "utilities/json_request_operation.h"
#include "utilities/object_cache.h"
#include "utilities/theme.h"
#include "utilities/views.h"

#include <malloc.h>
#include <QDir>
#include <QGuiApplication>
#include <QIcon>
#include <QUrl>

namespace {

const QString kFirstLaunching = "firstLaunching";
const QString kShortVersionBuild = "kShortVersionBuild";
const QString kShouldHandleOpenUrlKey = "kShouldHandleOpenUrlKey";

bool openPersonCard(const QString& account, const QString& personId) {
  Person* person =
      accountStore().main().first<Person>({"personId=%lld and account=%@", personId.toLongLong(), account});
  if (!person) return false;
  AppDelegate::uncoverScreens();
  router::openPersonCard(person);
  return true;
}

// A loss just before may still be taking the sessions down, also one that has come up again meanwhile.
// The stored presence doesn't tell: a full disk keeps the former one.
void afterLosses(void (*connect)()) {
  const auto account = Accountx::currentAccount();
  if (account->name().isEmpty()) return;
  LoginService::afterLogoutWork([account, connect] {
    if (account == Accountx::currentAccount()) connect();
  });
}

void connectAnew() {
  afterLosses([] {
    CheckConnectOperation::cancelAndWait();
    CheckConnectOperation::checkAllContext();
  });
}

// Previews leave copies of what they have shown there.
void emptyTemporaryFolder() { QDir(folders::temporary()).removeRecursively(); }

}  // namespace

AppDelegate& AppDelegate::shareDelegate() {
  static auto* delegate = new AppDelegate;  // views may end after the statics
  return *delegate;
}

void AppDelegate::didFinishLaunching(bool showsGuide) {
  warm_up::begin(UserDefaults::standard().flag(LoginService::kAutoLoginKey));
  prepare();
  const auto logo = LogoController::withMainView(
      [this](LogoController& logo, bool refreshes) { return mainView(logo, refreshes); });
  logo->validateShowLockScreen = [this] { lock_.validateShowLockScreen(); };
  const auto stack = NavigationController::withRoot(logo);
  stack->setNavigationBarHidden(true, false);
  window_ = std::make_shared<Window>();
  window_->setRootViewController(stack);
  window_->makeKeyAndVisible();
  const bool isFirstStart = noteVersion();
  runOnMain([=] {
    if (!isFirstStart) GDGuideViewController::showAdGuid();
    if (isFirstStart && showsGuide) GDGuideViewController::show();
  });
}

std::shared_ptr<ViewController> AppDelegate::mainView(LogoController& logo, bool refreshes) {
  desktop_notice::withdrawAll();  // that of the last logout
  tabController_ = MainController::withLogo(weak(&logo));
  const auto stack = SBNavigationController::withRoot(tabController_);
  tabController_->view();  // its tabs hear how the refresh goes
  if (refreshes) tabController_->toOnline();
  return stack;
}

void AppDelegate::prepare() {
  // What one thread has freed serves the others: with a heap for each of forty, a day's work keeps 8 MB more.
  ::mallopt(M_ARENA_MAX, 8);
  emptyTemporaryFolder();
  setLogWriter(std::make_shared<RollingLog>(folders::caches() + "/Logs"));
  logInfo("Start of " + application::appVersion());
  Accountx::moveToAccountxPlist();
  StatusBar::shared().setStyle(StatusBar::Style::kLight);
  Shell::install(std::make_shared<AppShell>());
  registerScreens();
  account_events::didReturnToLogin.add([this](const auto&) {
    AlertViewUtil::dismissAllActionsheet();
    tabController_ = nullptr;
    // Whoever signs in next may be somebody else.
    desktop_notice::withdrawAll();
    JSONRequestOperation::forgetCookies();
    emptyTemporaryFolder();
    views::emptyReusePool();
  });
  session_setup::prepare();
  for (const QString& place : registrations::missing()) logError("Nothing is registered for " + place);
  observeSystem();
  reachabilityChanged();
  // Loading what speaks to the desktop's secret service, and the answer, take longer than showing the login
  // screen. Who is signed in by himself waits for nothing else.
  if (UserDefaults::standard().flag(LoginService::kAutoLoginKey)) {
    // While a library is loaded, a new thread would wait, and so would the first use of a thread's own
    // variable. From here to the first painting there is no other.
    Font().qfont();
    if (const auto account = Accountx::savedAccountWithName(recent_logins::names().value(0)))
      DbManager::openAhead(*account);
    ThreadManager::executeInBackgroundWithBlock(SecretService::loadLibrary,
                                                [] { Keychain::shared().load(); });
  } else {
    runAfter(0.05, [] { Keychain::shared().load(); });
  }
}

void AppDelegate::registerScreens() {
  contacts_screens::prepare();
  chat_screens::prepare();
  group_screens::prepare();
  notices_screens::prepare();
  files_screens::prepare();
  settings_screens::prepare();
  feed_screens::prepare();
}

bool AppDelegate::noteVersion() {
  UserDefaults& defaults = UserDefaults::standard();
  const bool isFirstStart = !defaults.has(kFirstLaunching);
  const QString version = application::shortVersion();
  if (!isFirstStart && defaults.text(kShortVersionBuild) == version) return false;
  defaults.set(kShortVersionBuild, version);
  if (isFirstStart) {
    defaults.set(kFirstLaunching, "11");
    // A pattern that an earlier installation has left would lock the user out.
    DataUtil::clearGesturesFromKeyChain();
  }
  return isFirstStart;
}

void AppDelegate::observeSystem() {
  const auto when = [this](const QString& name, void (AppDelegate::*act)()) {
    notices_.push_back(observe(name, [this, act](const Notification&) { (this->*act)(); }));
  };
  when(kReachabilityChangedNotification, &AppDelegate::reachabilityChanged);
  when(kApplicationWillResignActiveNotification, &AppDelegate::didEnterBackground);
  when(kApplicationDidBecomeActiveNotification, &AppDelegate::willEnterForeground);
  // Many networks renew their addresses every minute, so that begins nothing anew.
  notices_.push_back(observe(kAddressesChangedNotification, [](const Notification&) {
    afterLosses(CheckConnectOperation::hurryAllContext);
  }));
  notices_.push_back(observe(kApplicationDidReceiveMemoryWarningNotification, [](const Notification&) {
    ObjectCache::shared().removeAllObjects();
    EmoticonManager::shareManager().clearNotEmoticonsCache();
    views::emptyReusePool();
  }));
  notices_.push_back(observe(application::kDidRegisterForPushNotification, [](const Notification& notice) {
    const QByteArray token = notice.object.toByteArray();
    if (token.isEmpty()) return;
    UserDefaults::standard().set(application::kDeviceTokenKey, QString::fromLatin1(token.toHex()));
    UserDefaults::standard().set(application::deviceTokenRegisteredKey(), true);
  }));
  application::registerPush();  // before the first login, which carries the token
  waitForMidnight();
  // Asking the system takes longer than showing the login screen.
  runAfter(0.2, [this] {
    Reachability::start();
    QGuiApplication::setWindowIcon(QPixmap::fromImage(themeImage("About_logo").toQImage(1.5)));
    memoryMonitor_ = std::make_shared<MemoryMonitor>();
    desktopLock_ = std::make_shared<DesktopLock>([](bool isLocked) {
      if (Screen* screen = Screen::current()) screen->setLocked(isLocked);
    });
  });
}

void AppDelegate::reachabilityChanged() {
  const int status = int(Reachability::kind());
  SingletonObject::setQNetWorkStatus(status);
  SessionContext::setNetWorkStatus(status);
  const auto account = Accountx::currentAccount();
  if (account->name().isEmpty()) return;
  SessionContext::contextWithIdentifier(kWServerContext).socketManager().closeSocket();
  const Person* person = account->person();
  const bool isOnline = person && person->isOnline();
  if (status != 0) {
    account->changeType(Accountx::kNoNetwork, 0);
    connectAnew();
  } else {
    account->setType(Accountx::kNoNetwork);
    account_events::didLoseNetwork.run(account);
    if (isOnline && tabController_) tabController_->noNetHandle();
  }
}

void AppDelegate::didEnterBackground() {
  if (std::exchange(isInBackground_, true)) return;
  lock_.validateShowLockScreen();
  Traffic::getInstance().saveTrafficToFile();
  if (!tabController_) return;
  CommManager::openPush(true);
  if (Accountx::currentAccount()->serverMode() == 1) MailServerReq::shareReq().toBackGround();
}

void AppDelegate::willEnterForeground() {
  if (!std::exchange(isInBackground_, false)) return;
  waitForMidnight();
  application::registerPush();
  if (!tabController_) return desktop_notice::withdrawAll();  // the window itself tells of the logout
  CommManager::openPush(false);
  if (Accountx::currentAccount()->serverMode() == 1) MailServerReq::shareReq().toFront();
  LoginService::enterForeground();
}

// Lists say "yesterday" from then on. Timers stand still while the computer sleeps, its clock may be set, and
// it may travel: the day and the time zone are looked at every minute.
void AppDelegate::waitForMidnight() {
  constexpr double kLongestWait = 60;
  const QDateTime now = Clock::shared().now();
  const QDate before = std::exchange(today_, now.date());
  const int zone = std::exchange(fromUtc_, now.offsetFromUtc());
  if (before.isValid() && (before != today_ || zone != fromUtc_)) {
    postNotification(kApplicationSignificantTimeChangeNotification);
    if (before != today_ && tabController_) tabController_->dayDidChange();
  }
  const double seconds = double(now.msecsTo(today_.addDays(1).startOfDay())) / 1000;
  midnight_ = Timer::once(std::min(seconds + 1, kLongestWait), [this] { waitForMidnight(); });
}

void AppDelegate::willTerminate() {
  postNotification(kApplicationWillTerminateNotification);
  desktop_notice::withdrawAll();  // nobody answers their clicks any more
  account_events::willTerminate.run(Accountx::currentAccount());
  for (const auto& server : {kWServerContext, kAppServerContext})
    SessionContextController::finishSending(SessionContext::contextWithIdentifier(server));
  offline_file_queues::cancelAll();
  UserDefaults::standard().remove(kShouldHandleOpenUrlKey);
  Traffic::getInstance().saveTrafficToFile();
  UserDefaults::standard().synchronize();
  Accountx::waitUntilSaved();
  notices_.clear();
  accountStore().close();
}

void AppDelegate::uncoverScreens() {
  VBPhotoBrowser::dismissAll();
  AlertViewUtil::dismissAllActionsheet();
  person_popup::dismiss();
}

bool AppDelegate::handleOpenUrl(const QString& url) {
  const QStringList halves = QUrl::fromPercentEncoding(url.toUtf8()).split('?');
  if (halves.size() != 2) return false;
  const QStringList parts = halves[1].split('&');
  if (parts.size() < 2) return false;
  if (tabController_) {
    const bool isKnown = openPersonCard(parts[0], parts[1]);
    if (!isKnown) AlertViewUtil::showAlertNoTitle(localized("contactNotExist"));
    return isKnown;
  }
  UserDefaults::standard().set(kShouldHandleOpenUrlKey, parts);
  return false;
}

void AppDelegate::openHandedUrl() {
  UserDefaults& defaults = UserDefaults::standard();
  const QStringList parts = defaults.value(kShouldHandleOpenUrlKey).toStringList();
  if (parts.size() < 2) return;
  defaults.remove(kShouldHandleOpenUrlKey);
  openPersonCard(parts[0], parts[1]);
}
