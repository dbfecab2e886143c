#include "settings/lock/safe_login_view_controller.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "platform/base/keychain.h"
#include "platform/base/localized.h"
#include "platform/base/notification_center.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/bars/status_bar.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/window.h"
#include "settings/lock/pattern_lock.h"
#include "ui_kit/controls/round_button.h"
#include "ui_kit/controls/round_text_field.h"
#include "utilities/data_util.h"
#include "utilities/theme.h"
#include "utilities/utility.h"

namespace {

// Above the lock screen.
constexpr double kAlertLevel = kWindowLevelAlert + 2000;

// Null when nobody knows it any more. A session puts "1" in the place of a missing one.
QString knownDigest(const Accountx& account) {
  const QString digest = account.password();
  return digest.size() > 1 ? digest : Keychain::shared().text(kKeychainService, account.name());
}

// Neither the caret nor a photo or a preview waits below for whoever has to give the password.
void closeWhatIsOpenBelow() {
  const auto main = Shell::shared()->navigationController();
  if (!main) return;
  main->view()->endEditing();
  const auto presented = main->presentedViewController();
  if (presented && presented->className() == "QLPreviewController")
    presented->dismissViewControllerAnimated(false);
  if (main->topViewController()->className() == "VBPhotoBrowser") main->popViewControllerAnimated(false);
}

}  // namespace

std::shared_ptr<SafeLoginViewController> SafeLoginViewController::make() {
  const std::shared_ptr<SafeLoginViewController> screen(new SafeLoginViewController);
  screen->signInAgain_.clickedButton = [](TQAlertView& alert, int index) {
    if (index != alert.cancelButtonIndex()) Shell::shared()->logoutAndBackToLogoWithoutNotice();
  };
  return screen;
}

void SafeLoginViewController::viewDidLoad() {
  closeWhatIsOpenBelow();
  keepsPattern_ = pattern_lock::isOutOfReach();
  setTitle(localized("safeLogin"));
  view()->setBackgroundColor(Qt::white);
  const double width = view()->width();
  const auto name = std::make_shared<Label>(QRectF(24, 40, width - 48, 24));
  name->setText(Accountx::currentAccount()->name());
  name->setFont(Font::boldSystem(17));
  name->setTextColor(palette::text());
  name->setAlignment(TextAlignment::kCenter);
  name->setMinimumScale(0.7);
  name->setLineBreak(LineBreak::kTruncateMiddle);
  view()->addSubview(name);

  password_ = std::make_shared<RoundTextField>("login_password", localized("密码"));
  password_->setFrame({24, 92, width - 48, RoundTextField::kHeight});
  password_->setSecure(true);
  password_->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) { check(); });
  view()->addSubview(password_);
  const auto button = std::make_shared<RoundButton>(localized("confirm"));
  button->setFrame({24, 164, width - 48, RoundButton::kHeight});
  button->addAction(ControlEvent::kTouchUpInside, [this](Control&) { check(); });
  view()->addSubview(button);

  navigationItem()->setHidesBackButton(true);
  if (!needbackButton_) return;
  const auto back = std::make_shared<BarButtonItem>(localized("back"), [this](BarButtonItem&) {
    navigationController()->popViewControllerAnimated(false);
  });
  appendBackItemStyleWhite(*back, true);
  navigationItem()->setLeftItem(back);
}

void SafeLoginViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  password_->becomeFirstResponder();
}

void SafeLoginViewController::check() {
  const QString digest = knownDigest(*Accountx::currentAccount());
  if (!digest.isEmpty() && Utility::md5(password_->text()) == digest) return unlock();
  password_->setText({});
  const auto alert =
      digest.isEmpty()
          ? TQAlertView::withTitle(localized("prompt"), localized("请重新登录"),
                                   delegateOf(this, &SafeLoginViewController::signInAgain_),
                                   localized("cancel"), {localized("confirm")})
          : TQAlertView::withTitle(localized("prompt"), localized("loginUsernameOrPasswordError"), {},
                                   localized("confirm"));
  alert->showWithLevel(kAlertLevel);
}

void SafeLoginViewController::unlock() {
  view()->endEditing();
  if (!keepsPattern_) pattern_lock::setPattern("");
  if (needResetKeepPassword_) pattern_lock::resetKeepPassword(Accountx::currentAccount()->name());
  Shell::shared()->dismissOverWindow();
  if (!keepsPattern_) postNotification(kLockRemoved);
  StatusBar::shared().setHidden(false);
}
