#pragma once

#include "api/login/login_service.h"
#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "protocol/session/session_context_delegate.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/status/dragable_badge_view.h"

class AppContextDelegateObject;
class BaseChat;
class LoginResult;
class LogoController;
class ShellScreen;

// The screen that a signed-in user lives in: conversations, contacts and the More list. It passes on to the
// open screens what services have to tell them, and it keeps the session with the message server: answers to
// logins, losses, forced logouts, the logout itself. AppDelegate makes one for each login.
class MainController final : public TabBarController {
 public:
  // The login screen that will show it.
  static std::shared_ptr<MainController> withLogo(const std::weak_ptr<LogoController>& logoVC);
  ~MainController() override;

  // What Shell tells, for the open screens.
  void reloadBadge();
  void reloadSelectedVC(unsigned lists);
  void reloadAllVc();
  void reloadPerson(qint64 personId);
  void reloadConversations();
  void reloadContacts();
  // Calls every open screen: the tabs, and what lies above them.
  void tellScreens(const std::function<void(ShellScreen&)>& tell) const;
  // The conversation that is in view, if any: not one that other screens cover.
  BaseChat* openConversation() const;
  void closeGroupChat(qint64 chatId);

  // The server has accepted a login: the user is online, and everything that may have changed is asked for.
  void toOnline();
  // Asks for the directory again; ends with endRefresh().
  void refresh();
  bool isRefreshing() const { return isRefreshing_; }
  // The user is offline from now on.
  void connectFail();
  void noNetHandle();
  void dayDidChange();

  void logout();  // asks first
  void logoutAndBackToLogoWithoutNotice();
  void logoutForLoginNameChange();
  void showNoYarrowenWAccess();
  // Back to the login screen, at once and without telling any server.
  void dismissSelfAnimated(bool animated, const Completion& complition = {});

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

 private:
  // The tabs and the reloads, in main_controller.cpp.
  void showTabImages();
  void showBadge(qint64 total);
  void didBrokenBadgeView();
  ShellScreen* tab(int index) const;

  // The session, in main_controller_session.cpp.
  void answerSession();
  void willChangeConnectState(int state);
  bool didLogin(const LoginResult& result);
  void didHandle(quint16 cmd);
  void autoLoginFailed(SessionContext& context, int count);
  void askForServers();
  void didGetServer();
  void forcedLogoutWithResult(quint32 code);
  void beginRefresh();
  void waitForDirectory();
  void endRefreshWithState(bool succeeded);
  void logoutSuccHandle();
  bool isSignedIn() const;
  void userLogout();
  void beginToLeave();
  void leaveAccount(const QString& textKey);
  void showAndLeave(const QString& textKey);

  std::weak_ptr<LogoController> logoVC_;
  std::shared_ptr<AppContextDelegateObject> appDelegate_;
  std::shared_ptr<DragableBadgeView> sessionBadge_;
  DragableBadgeDelegate badgeDelegate_;
  bool isCounting_ = false, mustCountAgain_ = false;  // what is unread
  TabBarDelegate tabDelegate_;
  SessionContextDelegate sessionDelegate_;
  LoginServiceDelegate loginDelegate_;
  std::unique_ptr<LoginService> loginSer_;
  TQAlertViewDelegate leaveDelegate_;  // of the alert that ends a login which the server has refused
  Observation skin_;
  std::function<void()> block_;  // a return to the login screen that waits until this one has arrived
  bool isBackToLogo_ = false;    // on the way there, or about to be
  bool isAskingForServers_ = false;
  bool isRefreshing_ = false;  // as the lists show it
  bool awaitsDirectory_ = false;
  Timer patience_;  // for the next piece of the directory
};
