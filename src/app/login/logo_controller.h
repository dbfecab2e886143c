#pragma once

#include "api/services/login/first_login.h"
#include "platform/views/controllers/view_controller.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/alerts/tq_alert_view.h"

class Button;
class Label;
class LoginForm;

// The login screen: the root of the main window's navigation stack, under the signed-in user's screens as
// long as there are any. Main thread.
class LogoController : public ViewController {
 public:
  // `refreshes`: the user has just signed in, and everything new is asked for. Otherwise the program has
  // started with the account of the last time, and its sessions come up by themselves.
  using MainView = std::function<std::shared_ptr<ViewController>(LogoController&, bool refreshes)>;

  // The main screen is made anew for each login.
  static std::shared_ptr<LogoController> withMainView(MainView makeMainView);
  ~LogoController() override;

  // Called before the main screen is first painted for somebody who has not typed the password.
  std::function<void()> validateShowLockScreen;

  // The account may no longer be used here: it goes from this phone, and the user reads why.
  void destroyBySelf(const QString& text, const QString& account);
  static constexpr const char* kLoginNameChange = "登录帐号信息改变，请重新登录！";
  // The user has given up the name that was signed in with.
  void noticeLoginNameChange();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  bool keyPressed(const QKeyEvent& event) override;

 private:
  explicit LogoController(MainView makeMainView);

  static void setTheme();
  void autoLogin();
  bool openLastAccount();
  void login();
  void didLogin(const FirstLogin::Result& result);
  void showMainView(bool refreshes);
  void showName(const QString& name);  // and dots for its password, when that is known
  void showForm(bool animated);
  void clearFields();
  void handleMoreOption();
  void accountDelete(const QString& name);
  void forget(const QString& name);
  void updateResult(const QString& newestVersion);

  MainView makeMainView_;
  std::shared_ptr<LoginForm> form_;
  std::shared_ptr<FirstLogin> login_;
  bool wasPasswordTyped_ = false;  // for that login
  bool hasAppearedBefore_ = false;
  Timer patience_;
  QString nameToForget_;
  ActionSheetDelegate sheet_;
  TQAlertViewDelegate nameChanged_;
};
