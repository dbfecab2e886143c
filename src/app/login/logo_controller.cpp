#include "app/login/logo_controller.h"

#include "api/account_events.h"
#include "api/services/login/recent_logins.h"
#include "api/shell.h"
#include "app/login/login_form.h"
#include "directory/own_person.h"
#include "platform/base/keychain.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/phone.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/network/traffic.h"
#include "settings/login/more_choose_controller.h"
#include "store/account/db_manager.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/other_bussiness.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/device.h"
#include "utilities/theme.h"
#include "utilities/utility.h"

#include <QKeyEvent>
#include <QVersionNumber>

namespace {

// The route server's time, and twice FirstLogin::kTimeOut.
constexpr double kLongestLogin = 75;

}  // namespace

std::shared_ptr<LogoController> LogoController::withMainView(MainView makeMainView) {
  const std::shared_ptr<LogoController> screen(new LogoController(std::move(makeMainView)));
  auto* self = screen.get();
  screen->nameChanged_.clickedButton = [self](TQAlertView&, int) {
    self->clearFields();
    self->form_->moveCaret();
  };
  screen->sheet_.clickedButton = [self](RightAngleActionSheet& sheet, int index) {
    if (index == sheet.destructiveButtonIndex) self->forget(self->nameToForget_);
  };
  return screen;
}

LogoController::LogoController(MainView makeMainView) : makeMainView_(std::move(makeMainView)) {}
LogoController::~LogoController() = default;

void LogoController::viewDidLoad() {
  setTheme();
  form_ = LoginForm::withFrame(Phone::shared().screenBounds());
  form_->login = [this] { login(); };
  form_->moreOption = [this] { handleMoreOption(); };
  form_->choose = [this](const QString& name) { showName(name); };
  form_->deleteName = [this](const QString& name) { accountDelete(name); };

  // A thread that begins while a library is loaded would keep the window waiting.
  runAfter(0.2, [self = weak(this)] {
    ThreadManager::executeInBackgroundWithBlock([self] {
      OtherBussiness::getAppInfoFromAppStore([self](const OtherBussiness::AppInfo& info) {
        if (auto screen = self.lock(); screen && info)
          screen->updateResult(info->value("version").toString());
      });
    });
  });
}

void LogoController::setTheme() {
  auto& settings = UserDefaults::standard();
  const int skin = int(QStringList{"blue", "green", "pink", "purple"}.indexOf(settings.text(kSkinSetting)));
  if (skin < 0) settings.set(kSkinSetting, QString("blue"));
  ThemeManager::setThemeColor(std::max(skin, 0));
  ThemeManager::setTheme();
}

void LogoController::updateResult(const QString& newestVersion) {
  const auto newest = QVersionNumber::fromString(newestVersion);
  const auto own = QVersionNumber::fromString(application::appVersion());
  form_->setNotice(newest > own ? localized("有新版本") : QString());
}

void LogoController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (auto* navigation = navigationController()) navigation->setNavigationBarHidden(true, animated);
  setTheme();
  form_->setTheme();
  form_->setNames(recent_logins::names());
  LoginService::setIsAutoReconnect(false);
  Traffic::getInstance().resetThisTraffic();
  const bool isFirstTime = !std::exchange(hasAppearedBefore_, true);
  // Whoever is signed in by himself comes straight to his conversations, and the form is laid out when it is
  // needed. Until then nothing is written on the screen, which would have to wait for the fonts.
  if (isFirstTime && UserDefaults::standard().flag(LoginService::kAutoLoginKey)) {
    StatusBar::shared().setHidden(true);
  } else {
    showForm(false);
  }
  if (!isFirstTime) {
    if (!form_->typedPassword()) showName(form_->name());  // the password may have been changed meanwhile
    return;
  }
  form_->setName(recent_logins::names().value(0));
  // Passwords are known a moment later, and so is whether anybody has to sign in. The desktop may have to ask
  // the user first.
  patience_ = Timer::once(1, [this] {
    showForm(true);
    form_->offerCaret();
  });
  Keychain::shared().whenLoaded([self = weak(this)] {
    if (auto screen = self.lock()) screen->autoLogin();
  });
}

bool LogoController::keyPressed(const QKeyEvent& event) {
  if (event.key() != Qt::Key_Escape || !form_) return ViewController::keyPressed(event);
  form_->closeNames();
  return true;
}

void LogoController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  form_->offerCaret();
  if (!patience_.isRunning()) LoginService::closeStoreOfLastAccount();
}

void LogoController::showName(const QString& name) {
  const auto account = Accountx::savedAccountWithName(name);
  form_->setName(name);
  form_->setPassword(account && account->keepPassword() && !account->password().isEmpty());
}

void LogoController::autoLogin() {
  patience_.stop();
  const QString name = recent_logins::names().value(0);
  // Whoever has begun to type goes on.
  if (!login_ && form_->name() == name && form_->typedPassword() == "") {
    const bool isSignedIn = UserDefaults::standard().flag(LoginService::kAutoLoginKey) && openLastAccount();
    if (isSignedIn) showMainView(false);
    showName(name);
    if (isSignedIn) return;
  }
  LoginService::closeStoreOfLastAccount();
  showForm(true);
  form_->offerCaret();
}

void LogoController::showForm(bool animated) {
  if (form_->superview()) return;
  StatusBar::shared().setHidden(false);
  view()->addSubview(form_);
  if (!animated) return;
  form_->setAlpha(0);
  animate({0.25}, [this] { form_->setAlpha(1); });
}

// Signed in as before, offline: the sessions come up behind the main screen.
bool LogoController::openLastAccount() {
  const auto account = Accountx::savedAccountWithName(recent_logins::names().value(0));
  if (!account || account->password().isEmpty() || ServerInfo::shareInstance().ips().isEmpty()) return false;
  if (DbManager::isStoreSuspect(*account)) return false;  // the user's own login finds out
  Accountx::setCurrentAccount(account);
  if (account->checkAccountFolder() && DbManager::setupDbWithAccount(account) && account->setupPerson()) {
    own_person::setPresence(0);
    account_events::didOpenStore.run(account);
    return true;
  }
  Accountx::setCurrentAccount(nullptr);
  return false;
}

void LogoController::login() {
  if (login_) return;
  const QString name = FirstLogin::nameFromInput(form_->name());
  const auto typed = form_->typedPassword();
  const auto saved = typed ? nullptr : Accountx::savedAccountWithName(name);
  const QString digest = typed                            ? Utility::md5(*typed)
                         : saved && saved->keepPassword() ? saved->password()
                                                          : QString();
  if (name.isEmpty() || digest.isEmpty()) {
    AlertViewUtil::showAlertNoTitle(localized("loginUsernameOrPasswordError"));
    return;
  }
  wasPasswordTyped_ = typed.has_value();
  HPProgressHUD::showProgressWithStatus(localized("请稍候..."), kLongestLogin);
  login_ = FirstLogin::start(name, digest, [self = weak(this)](const FirstLogin::Result& result) {
    if (auto screen = self.lock()) screen->didLogin(result);
  });
}

void LogoController::didLogin(const FirstLogin::Result& result) {
  login_.reset();
  // For the next try; an alert gives the caret back when it goes.
  if (result.outcome != FirstLogin::Result::kSignedIn) form_->moveCaret();
  HPProgressHUD::dismiss();
  switch (result.outcome) {
    case FirstLogin::Result::kSignedIn:
      showName(Accountx::currentAccount()->name());  // what was typed stays nowhere
      return showMainView(true);
    case FirstLogin::Result::kAccountGone:
      return destroyBySelf(result.message, result.account);
    case FirstLogin::Result::kWrongPassword:
      form_->setPassword(false);
      break;
    default:
      break;
  }
  AlertViewUtil::showAlertNoTitle(result.message);
}

void LogoController::showMainView(bool refreshes) {
  StatusBar::shared().setHidden(false);
  // The last account's screens may still be on their way out.
  if (presentedViewController()) {
    return dismissViewControllerAnimated(false, [self = weak(this), refreshes] {
      if (const auto screen = self.lock()) screen->showMainView(refreshes);
    });
  }
  presentViewController(makeMainView_(*this, refreshes), refreshes);
  // Anybody can press the button below a kept password, and who typed it may have turned away since.
  const bool isUserKnown = wasPasswordTyped_ && !Shell::shared()->isInBackground();
  if (!isUserKnown && validateShowLockScreen) validateShowLockScreen();
}

void LogoController::handleMoreOption() {
  const QString name = FirstLogin::nameFromInput(form_->name());
  auto account = Accountx::savedAccountWithName(name);
  if (!account) {
    account = std::make_shared<Accountx>();
    account->setName(name);
  }
  if (auto* navigation = navigationController()) {
    navigation->pushViewController(MoreChooseController::withAccount(account), true);
  }
}

void LogoController::accountDelete(const QString& name) {
  nameToForget_ = name;
  RightAngleActionSheet::withTitle(name, delegateOf(this, &LogoController::sheet_), localized("cancel"),
                                   localized("delete"))
      ->show();
}

void LogoController::forget(const QString& name) {
  auto accounts = Accountx::getAllAccounts();
  if (accounts.removeIf([&](const auto& account) { return account->name() == name; }) > 0) {
    Accountx::saveAllAccount(accounts);
  }
  Keychain::shared().remove(kKeychainService, name);
  recent_logins::remove(name);
  if (FirstLogin::nameFromInput(form_->name()) == name) clearFields();
  form_->setNames(recent_logins::names());
}

void LogoController::clearFields() {
  form_->setName({});
  form_->setPassword(false);
}

void LogoController::destroyBySelf(const QString& text, const QString& account) {
  QStringList names{account};  // also when it was never saved
  for (const auto& saved : Accountx::getAllAccounts()) {
    if (saved->account() == account) names.append(saved->name());
  }
  for (const QString& name : names) forget(name);
  form_->moveCaret();  // the name may be gone
  AlertViewUtil::showAlertNoTitle(text);
}

void LogoController::noticeLoginNameChange() {
  AlertViewUtil::showAlertWithMessage(localized(kLoginNameChange), {},
                                      delegateOf(this, &LogoController::nameChanged_));
}
