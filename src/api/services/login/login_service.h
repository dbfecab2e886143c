#pragma once

#include "api/accountx.h"
#include "platform/base/delegate.h"

struct LoginServiceDelegate {
  // The route server has answered; 0: the account's servers are in ServerInfo.
  std::function<void(quint32 status)> didGetServer;
  // Nobody has answered within ten seconds, and the user has been told, unless he is online all the same.
  std::function<void()> didGetNoServer;
};

// What comes before and after the sessions of an account. Main thread.
class LoginService {
 public:
  explicit LoginService(std::weak_ptr<LoginServiceDelegate> delegate = {}) : delegate_(std::move(delegate)) {}

  // Finds the account's servers. A later call makes the answers to earlier ones void.
  void getServer(const Accountx::Ptr& account);
  void cancelGetServer() { ++*lookups_; }

  // After the first login of an account that the server has accepted: folders, store, password, saved
  // accounts and settings. False when the store doesn't open; then there is no login, since nothing received
  // could be kept.
  static bool succLogin(const Accountx::Ptr& account);

  // Tells the mail and app servers that the user goes, and on demand the message server.
  static void commForLogoutWithWServer(bool withWServer);
  // Ends what the account that is signed in has under way, on a queue.
  static void doSomethingWhenDidLogout();
  // Calls back on the main queue when all such work has ended: what comes for another account must not be
  // hit.
  static void afterLogoutWork(std::function<void()> block);
  // Leaves nothing of the account in memory, and nobody signed in.
  static void cleanupWhenBackToLoginView();
  // Its screens have gone too: its rows go from memory as soon as the logout has ended, unless somebody signs
  // in.
  static void closeStoreOfLastAccount();

  // Transfers that the store shows as under way, and that nobody carries on, are paused or have failed.
  static void clearFailTranslations();

  // Back in front, with somebody signed in: what has come meanwhile?
  static void enterForeground();

  // Whether this run has been logged in since the login screen was there; the login packet tells it.
  static bool isAutoReconnect();
  static void setIsAutoReconnect(bool isAutoReconnect);

  // Settings: whether the next start signs in by itself, and three switches that are on unless switched off.
  static inline const QString kAutoLoginKey = "kAutoLoginKey";
  static inline const QString kAllowMultLogin = "kAllowMultLogin";
  static inline const QString kAllowSound = "kAllowSound";
  static inline const QString kAllowShake = "kAllowShake";
  static void storeMissingSwitches();

 private:
  std::weak_ptr<LoginServiceDelegate> delegate_;
  std::shared_ptr<int> lookups_ = std::make_shared<int>(0);  // counted, and gone with the service
};
