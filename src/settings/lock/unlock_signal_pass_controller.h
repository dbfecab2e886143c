#pragma once

#include "settings/lock/pattern_controller.h"

class Label;

// The lock screen. The stored pattern opens it; after five wrong ones only the account's password does. It is
// made anew for every locking, as the root of a stack of its own.
class UnlockSignalPassController : public PatternController {
 public:
  // The login screen may use the stored password again when the lock ends by the password, or with the
  // session.
  bool needResetKeepPassword = false;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

 private:
  void addUserHead();
  void didDraw(const QString& key) override;
  void pushSafeLoginController(bool needsBackButton);

  std::shared_ptr<Label> noticeLabel_;
  int inputTimes_ = 5;  // tries left
};
