#pragma once

#include <memory>
#include <QString>

class BaseChat;
class NavigationController;

// What services want of the screens. The program installs its own; without one nothing happens, and tests
// install one that takes notes. What screens are told in return stands in shell_screen.h. Main thread.
class Shell {
 public:
  virtual ~Shell() = default;

  // Never null.
  static std::shared_ptr<Shell> shared();
  static void install(std::shared_ptr<Shell> shell);

  // The signed-in user's screens; null when nobody is.
  virtual std::shared_ptr<NavigationController> navigationController() const { return nullptr; }

  // Screens follow the store by themselves. These are for what no save tells: who is online, which pictures
  // there are, what the user may see, a store that was changed while it was closed.
  virtual void reloadAllVc() {}
  // Only what is open above the tabs: who is in a group has changed.
  virtual void reloadSelectedVC() {}
  // A person's card has come.
  virtual void reloadPerson(qint64 /*personId*/) {}
  // The user has pulled a list of people or groups down; ShellScreen tells how it ends.
  virtual void refresh() {}
  virtual bool isRefreshing() const { return false; }
  // Accountx::type() has changed.
  virtual void setType(unsigned /*type*/) {}

  // The user has turned away from the program: it is minimised, hidden or locked.
  virtual bool isInBackground() const { return false; }
  // The user works in this window, in no other and not behind the lock screen.
  virtual bool isActive() const { return !isInBackground(); }
  // Tells the user by a notice of the desktop who has written; a click on it opens the chat.
  virtual void notifyOfBaseChat(BaseChat& /*chat*/) {}
  // The strip that tells of a new message while another chat is open.
  virtual void postMessageOfBaseChat(BaseChat& /*chat*/, double /*seconds*/) {}
  // The user has left this chat of several people: its screen goes.
  virtual void closeGroupChat(qint64 /*chatId*/) {}
  // The organisation doesn't know the account: says so, and signs out.
  virtual void showNoYarrowenWAccess() {}
  // The user is offline from now on, whatever the session still thinks.
  virtual void connectFail() {}
  // The right pattern or password was given: the lock screen goes.
  virtual void dismissOverWindow() {}
  // Asks whether the user wants to sign out.
  virtual void logout() {}
  // Back to the login screen without asking.
  virtual void logoutAndBackToLogoWithoutNotice() {}
  // The same, for a user who has given up the name that was signed in with; the login screen says so.
  virtual void logoutForLoginNameChange() {}

  // Says why the servers can't be reached.
  virtual void showNetWorkToast() {}
  virtual void showError(const QString& /*text*/, double /*seconds*/) {}
  // The progress display without a text.
  virtual void showProgress() {}
  virtual void dismissProgress() {}
  virtual bool isProgressVisible() const { return false; }
};
