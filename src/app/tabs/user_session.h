#pragma once

#include "api/services/login/login_service.h"
#include "app/tabs/directory_wait.h"
#include "platform/objects/store_watch.h"
#include "protocol/session/session_context_delegate.h"
#include "store/receiving/announced_messages.h"
#include "ui_kit/alerts/tq_alert_view.h"

class AppContextDelegateObject;
class LoginResult;
class LogoController;
class MainController;

// What the session with the message server means for the signed-in user: answers to logins, losses,
// refreshes, forced logouts, the logout itself. Belongs to the main screen, which has operations of the same
// names for the rest of the program. Main thread.
class UserSession : public std::enable_shared_from_this<UserSession> {
 public:
  static std::shared_ptr<UserSession> make(MainController& main, const std::weak_ptr<LogoController>& logoVC);
  ~UserSession();

  // The mail server and the app server have sessions of their own, where the account has them.
  void answerOtherSessions();
  // Nothing is sent or heard for this user any more.
  void end();
  // On the way to the login screen, or about to be.
  bool isBackToLogo() const { return isBackToLogo_; }

  void toOnline();
  void refresh();
  bool isRefreshing() const { return directory_.isOn(); }
  void connectFail();
  void noNetHandle();
  void dayDidChange();

  void logout();
  void logoutAndBackToLogoWithoutNotice();
  void logoutForLoginNameChange();
  void showNoYarrowenWAccess();

 private:
  enum class LoginName { kUnknown, kOwn, kLost };

  void answerSession();
  void willChangeConnectState(int state);
  bool didLogin(const LoginResult& result);
  void didHandle(quint16 cmd);
  void autoLoginFailed(SessionContext& context, int count);
  void askForServers();
  void checkLoginName();
  void didGetServer(quint32 status);
  void forcedLogoutWithResult(quint32 code);
  void logoutSuccHandle();
  void leaveOtherServers();
  void userLogout();
  void leaveOnceAllIsSent();
  void beginToLeave();
  void leaveWithGoodbye(const std::function<void()>& didLeave);
  void leaveAccount(const QString& textKey);
  void showAndLeave(const QString& textKey);

  MainController* main_ = nullptr;
  std::weak_ptr<LogoController> logoVC_;
  std::shared_ptr<AppContextDelegateObject> appDelegate_;
  SessionContextDelegate sessionDelegate_;
  LoginServiceDelegate loginDelegate_;
  std::unique_ptr<LoginService> loginSer_;
  TQAlertViewDelegate leaveDelegate_;  // of the alert that ends a login which the server has refused
  DirectoryWait directory_;
  StoreWatch names_;
  std::unique_ptr<AnnouncedMessages> missedInGroups_;
  LoginName loginName_ = LoginName::kUnknown;
  bool isBackToLogo_ = false;
  bool isAskingForServers_ = false;
  quint32 idAtServer_ = 0;  // as the route server told it before
};
