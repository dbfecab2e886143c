#pragma once

#include "ui_kit/navigation/session_screen.h"

class OnlineListVo;

// Where the account is signed in: here, and perhaps at the user's computer, which can be signed out.
class AccountManagerController : public SessionScreen<ViewController> {
 public:
  AccountManagerController();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

 private:
  void addSessionBoxes(double top);
  void showSessions(const OnlineListVo& sessions);
  void showOrHideBottomViews(bool hides);
  void logoutHandle();

  std::shared_ptr<View> baseView2_;  // the computer's box; null on a page that began without a network
  quint32 desktopSessionId_ = 0;
  std::optional<quint32> transID_;
};
