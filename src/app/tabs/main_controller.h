#pragma once

#include "platform/base/notification_center.h"
#include "platform/views/controllers/tab_bar_controller.h"

class BaseChat;
class LogoController;
class ShellScreen;
class UnreadBadge;
class UserSession;

// The screen that a signed-in user lives in: conversations, contacts and the More list. It passes on to the
// open screens what services have to tell them. AppDelegate makes one for each login.
class MainController final : public TabBarController {
 public:
  // The login screen that will show it.
  static std::shared_ptr<MainController> withLogo(const std::weak_ptr<LogoController>& logoVC);
  ~MainController() override;

  // What Shell tells, for the open screens.
  void reloadAllVc();
  void reloadSelectedVC();
  void reloadPerson(qint64 personId);
  // Calls every open screen: the tabs, and what lies above them.
  void tellScreens(const std::function<void(ShellScreen&)>& tell) const;
  // The conversation that is in view, if any: not one that other screens cover.
  BaseChat* openConversation() const;
  void closeGroupChat(qint64 chatId);

  // Of the user's session; UserSession has them.

  // The server has accepted a login: the user is online, and everything that may have changed is asked for.
  void toOnline();
  // Asks for the directory again, and tells the screens when it has come.
  void refresh();
  bool isRefreshing() const;
  // The user is offline from now on.
  void connectFail();
  void noNetHandle();
  void dayDidChange();

  void logout();  // asks first
  void logoutAndBackToLogoWithoutNotice();
  void logoutForLoginNameChange();
  void showNoYarrowenWAccess();

  // The program's main screen, not one on its way out.
  bool isSignedIn() const;
  // Back to the login screen, at once and without telling any server.
  void dismissSelfAnimated(bool animated, const Completion& complition = {});

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

 private:
  void showTabImages();
  ShellScreen* tab(int index) const;

  std::shared_ptr<UserSession> session_;
  std::shared_ptr<UnreadBadge> unread_;
  TabBarDelegate tabDelegate_;
  Observation skin_;
  std::function<void()> block_;  // a return to the login screen that waits until this one has arrived
};
