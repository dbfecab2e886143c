#pragma once

#include "platform/views/text/label.h"
#include "ui_kit/navigation/session_screen.h"

class OnlineListVo;

// Where the account is signed in: here, and perhaps at the user's computer or in other copies of this client,
// which can be signed out.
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

  std::shared_ptr<View> baseView2_;  // the others' box; null on a page that began without a network
  std::shared_ptr<Label> otherName_;
  QList<quint32> otherSessionIds_;  // that its button signs out
  std::optional<quint32> transID_;
};
