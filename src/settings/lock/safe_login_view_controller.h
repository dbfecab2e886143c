#pragma once

#include "platform/views/controllers/view_controller.h"
#include "ui_kit/alerts/tq_alert_view.h"

class RoundTextField;

// Opens the pattern lock with the account's password, and removes the pattern. It lies over the lock screen,
// or is there in its place when no pattern can be told.
class SafeLoginViewController : public ViewController {
 public:
  static std::shared_ptr<SafeLoginViewController> make();

  // The login screen may then use the stored password again.
  void setNeedResetKeepPassword(bool needs) { needResetKeepPassword_ = needs; }
  void setNeedbackButton(bool needs) { needbackButton_ = needs; }

  // Posted when the pattern lock has been removed: the lock's settings leave, lists show the new state.
  static inline const QString kLockRemoved = "patternLockRemoved";

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;

 private:
  SafeLoginViewController() = default;
  void check();
  void unlock();

  bool needResetKeepPassword_ = false;
  bool needbackButton_ = false;
  bool keepsPattern_ = false;  // it could not be read when this screen came, and nobody has forgotten it
  std::shared_ptr<RoundTextField> password_;
  TQAlertViewDelegate signInAgain_;
};
