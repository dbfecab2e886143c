#pragma once

#include "api/shell.h"

// Brings what services want of the screens to the main screen; while nobody is signed in, nowhere.
class AppShell final : public Shell {
 public:
  std::shared_ptr<NavigationController> navigationController() const override;

  void reloadAllVc() override;
  void reloadSelectedVC() override;
  void reloadPerson(qint64 personId) override;
  void refresh() override;
  bool isRefreshing() const override;
  void setType(unsigned type) override;
  void postMessageOfBaseChat(BaseChat& chat, double seconds) override;
  bool isInBackground() const override;
  bool isActive() const override;
  void notifyOfBaseChat(BaseChat& chat) override;
  void closeGroupChat(qint64 chatId) override;

  void showNoYarrowenWAccess() override;
  void connectFail() override;
  void dismissOverWindow() override;
  void logout() override;
  void logoutAndBackToLogoWithoutNotice() override;
  void logoutForLoginNameChange() override;

  void showNetWorkToast() override;
  void showError(const QString& text, double seconds) override;
  void showProgress() override;
  void dismissProgress() override;
  bool isProgressVisible() const override;
};
