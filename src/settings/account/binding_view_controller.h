#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/navigation/sb_navigation_controller.h"

class BindingTextField;
class Button;

// One page of binding a mobile number or a mail address to the account, or of giving one up. It stands on the
// main stack above the list of accounts, or in the reminder's own.
class BindingViewController : public ViewController, public pSBNavigationControllerDelegate {
 public:
  enum Type { kEnterPhone, kEnterEmail, kBoundPhone, kBoundEmail, kAwaitedEmail, kEnterCode };

  // `subject`: the number or address that the page is about, for all but the first two.
  explicit BindingViewController(Type type, const QString& subject = {});

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController&, ViewController&) override;

 private:
  void addField();
  void addResendButton();
  void buttonPressed();
  void confirm(const QString& questionKey, void (BindingViewController::*act)());

  void requestCode(const QString& number);
  void checkCode(const QString& code);
  void requestMail(const QString& address);
  void editEmail();
  void unbind();

  void startCountdown(int seconds);
  void timerHandle();
  void storeResendData() const;
  void readResendData();
  void closeOnceVerified();
  void dismissOrPop();

  const Type type_;
  const QString subject_;
  std::shared_ptr<BindingTextField> textField_;
  std::shared_ptr<Button> button_;
  std::shared_ptr<Button> resendButton_;  // rests during the countdown; null where there is none
  Timer timer_;
  int count_ = 0;  // ticks left
  std::vector<Observation> notices_;
  StoreWatch addresses_;  // of an awaited one
};
