#include "settings/account/binding_view_controller.h"

#include "api/accountx.h"
#include "api/shell.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/tree/application_notices.h"
#include "settings/account/account_api.h"
#include "settings/account/binding_memory.h"
#include "settings/account/binding_text_field.h"
#include "settings/account/my_account_view_controller.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/data_util.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

namespace {

constexpr int kCountdown = 59;
constexpr int kLongestEmail = 64;
constexpr double kNoticeSeconds = 2;

struct Page {
  const char* title;
  const char* explanation;
  const char* placeholder;  // null: the field only shows
  const char* button;
  const page::ButtonColors& colors;
};
// By BindingViewController::Type.
const Page kPages[] = {
    {"绑定手机", "验证您的手机号码，YW会向您发送一条验证短信，我们不会公开您的手机号给其他用户。",
     "请输入您的手机号码", "下一步", page::kGreen},
    {"绑定邮箱", "YW会给您发送一封验证邮件，请进入您的邮箱查看并完成验证。", "请输入您的邮箱帐号", "完成",
     page::kGreen},
    {"绑定手机", "您当前绑定的手机号码：", nullptr, "解除绑定", page::kRed},
    {"绑定邮箱", "您当前绑定的邮箱账号：", nullptr, "解除绑定", page::kRed},
    {"绑定邮箱", "该邮箱还未验证，请登录您的邮箱查收邮件并进行验证。", nullptr, "重新发送验证邮件",
     page::kBlue},
    {"绑定手机",
     "如果您长时间未收到验证码，请点击再次发送按钮再次获取验证码信息（注：一天只能发送3次验证码）。",
     "请输入验证码", "确定", page::kGreen},
};

void showError(const char* key) { HPProgressHUD::showErrorWithStatus(localized(key), kNoticeSeconds); }
void showSuccess(const char* key) { HPProgressHUD::showSuccessWithStatus(localized(key), kNoticeSeconds); }

void storeBinding(void (Person::*set)(const QString&), const QString& value) {
  accountStore().save([&](SaveContext& save) {
    if (Person* person = Accountx::currentAccount()->personIn(save)) (person->*set)(value);
  });
}

}  // namespace

BindingViewController::BindingViewController(Type type, const QString& subject)
    : type_(type), subject_(subject) {}

QString BindingViewController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("back");
}

// The page.

void BindingViewController::viewDidLoad() {
  const Page& texts = kPages[type_];
  setTitle(localized(texts.title));
  view()->setBackgroundColor(page::kBackground);
  addField();
  const auto explanation = page::addText(*view(), {15, 15, page::width() - 30, TextLayout::kUnlimited},
                                         localized(texts.explanation), 14,
                                         type_ == kAwaitedEmail ? rgb(220, 37, 18) : rgb(142, 142, 146));
  const bool explainsFirst = type_ == kBoundPhone || type_ == kBoundEmail;
  View& upper = explainsFirst ? static_cast<View&>(*explanation) : *textField_;
  View& lower = explainsFirst ? static_cast<View&>(*textField_) : *explanation;
  frame::setY(lower, frame::maxY(upper) + 10);
  button_ = page::addButton(*view(), {10, frame::maxY(lower) + 15, page::width() - 20, 44},
                            localized(texts.button), texts.colors, [this] { buttonPressed(); });

  if (type_ == kEnterCode) {
    addResendButton();
    startCountdown(kCountdown);  // the page comes when a code has just been sent
  } else if (type_ == kAwaitedEmail) {
    resendButton_ = button_;
    page::addButton(*view(), button_->frame().translated(0, button_->height() + 15),
                    localized("更改绑定邮箱"), page::kRed,
                    [this] { confirm("确定更改绑定邮箱？", &BindingViewController::editEmail); });
    notices_.push_back(observe(kApplicationWillResignActiveNotification,
                               [this](const Notification&) { storeResendData(); }));
    notices_.push_back(
        observe(kApplicationDidBecomeActiveNotification, [this](const Notification&) { readResendData(); }));
    addresses_ = StoreWatch({StoreWatch::of<Person>({"bindMail"})}, [this] { closeOnceVerified(); });
  }
}

void BindingViewController::addField() {
  textField_ = std::make_shared<BindingTextField>(QRectF(-1, 15, page::width() + 2, 44));
  textField_->setBackgroundColor(Qt::white);
  textField_->setBorder(0.5, rgb(200, 199, 204));
  view()->addSubview(textField_);
  const char* placeholder = kPages[type_].placeholder;
  if (!placeholder) {
    textField_->setText(subject_);
    return textField_->setUserInteractionEnabled(false);
  }
  textField_->setPlaceholder(localized(placeholder));
  textField_->setHints(Qt::ImhNoAutoUppercase | Qt::ImhNoPredictiveText |
                       (type_ == kEnterEmail ? Qt::ImhEmailCharactersOnly : Qt::ImhDigitsOnly));
  textField_->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) { buttonPressed(); });
  if (type_ != kEnterEmail) return;
  textField_->addAction(ControlEvent::kEditingChanged, [this](Control&) {
    if (!textField_->isComposing()) textField_->shorten(kLongestEmail);
  });
}

void BindingViewController::addResendButton() {
  const auto holder = std::make_shared<View>(QRectF(0, 0, 110, 30));
  resendButton_ = page::addButton(*holder, {0, 0, 100, 30}, localized("再次发送"), page::kBlue,
                                  [this] { requestCode(subject_); });
  resendButton_->setFont(Font::system(13));
  textField_->setButtonHolder(holder);
}

void BindingViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (!timer_.isRunning()) readResendData();
  textField_->becomeFirstResponder();
}

void BindingViewController::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  closeOnceVerified();
}

void BindingViewController::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  storeResendData();
}

// What the buttons do.

void BindingViewController::buttonPressed() {
  const QString typed = text::trim(textField_->text());  // a pasted one may have a blank at its end
  switch (type_) {
    case kEnterPhone: {
      const QString number = DataUtil::mobileNumber(typed);
      if (number.isEmpty()) return showError("输入的手机号有误，请重新输入！");
      return requestCode(number);
    }
    case kEnterEmail:
      if (!DataUtil::validateEmailUsernamePattern(typed))
        return showError("邮箱格式不正确，请输入正确的邮箱。");
      return requestMail(typed);
    case kBoundPhone:
      return confirm("确定解除绑定当前的手机号码？", &BindingViewController::unbind);
    case kBoundEmail:
      return confirm("确定解除绑定当前的邮箱帐号？", &BindingViewController::unbind);
    case kAwaitedEmail:
      return requestMail(subject_);
    case kEnterCode:
      if (typed.size() != 6 && !text::isPureInt(typed)) return showError("验证失败，请输入正确的验证码。");
      return checkCode(typed);
  }
}

void BindingViewController::confirm(const QString& questionKey, void (BindingViewController::*act)()) {
  const auto question =
      AlertViewUtil::showAlertWithMessage(localized(questionKey), {}, localized("cancel"), {});
  question->buttonActionHandler = [self = weak(this), act](int index) {
    if (const auto screen = self.lock(); screen && index != 0) (screen.get()->*act)();
  };
}

void BindingViewController::requestCode(const QString& number) {
  if (!binding_memory::mayRequestCode()) {
    return void(AlertViewUtil::showAlertNoTitle(localized("今日发送的验证码次数已达上限。")));
  }
  account_api::send(weak(this), "bindMobile", {"mobile=" + number}, [this, number] {
    binding_memory::countCodeRequest();
    HPProgressHUD::dismiss();
    if (type_ == kEnterCode) return startCountdown(kCountdown);
    page::push(*this, std::make_shared<BindingViewController>(kEnterCode, number));
  });
}

void BindingViewController::checkCode(const QString& code) {
  account_api::send(weak(this), "checkSmsAuthCode", {"auth_code=" + code, "mobile=" + subject_}, [this] {
    showSuccess("绑定成功。");
    storeBinding(&Person::setBindPhone, subject_);
    dismissOrPop();
  });
}

void BindingViewController::requestMail(const QString& address) {
  account_api::send(weak(this), "bindEmail", {"email=" + address}, [this, address] {
    showSuccess("验证邮件已发至您的邮箱，请前往邮箱进行验证。");
    if (type_ == kAwaitedEmail) return startCountdown(kCountdown);
    binding_memory::setAwaitedEmail(address);
    binding_memory::setResendSeconds(kCountdown - 1);  // the first tick comes at once
    dismissOrPop();
  });
}

void BindingViewController::editEmail() {
  page::push(*this, std::make_shared<BindingViewController>(kEnterEmail));
}

void BindingViewController::unbind() {
  const bool isPhone = type_ == kBoundPhone;
  account_api::send(weak(this), isPhone ? "unbindMobile" : "unbindEmail", {}, [this, isPhone] {
    showSuccess("解绑成功。");
    storeBinding(isPhone ? &Person::setBindPhone : &Person::setBindMail, "");
    dismissOrPop();
  });
}

// By the link in the mail, which opens in the browser. Whoever is typing another address goes on.
void BindingViewController::closeOnceVerified() {
  const Person* person = Accountx::currentAccount()->person();
  const NavigationController* stack = navigationController();
  const bool isOnTop = stack && stack->topViewController().get() == this;
  if (type_ == kAwaitedEmail && isOnTop && person && !person->bindMail().isEmpty()) dismissOrPop();
}

void BindingViewController::dismissOrPop() {
  const NavigationController* stack = navigationController();
  if (!stack) return;
  if (stack != Shell::shared()->navigationController().get()) return dismissViewControllerAnimated(true);
  // Login names are kept in lower case.
  const bool needBackLogin = (type_ == kBoundPhone || type_ == kBoundEmail) &&
                             subject_.toLower() == Accountx::currentAccount()->name();
  if (needBackLogin) return Shell::shared()->logoutForLoginNameChange();
  const auto screens = stack->viewControllers();
  for (auto screen = screens.rbegin(); screen != screens.rend(); ++screen) {
    if (dynamic_cast<MyAccountViewController*>(screen->get())) return way_back::popTo(**screen);
  }
}

// The countdown.

void BindingViewController::startCountdown(int seconds) {
  count_ = seconds;
  timer_ = Timer::repeating(1, [this] { timerHandle(); });
  timerHandle();
}

void BindingViewController::timerHandle() {
  const bool isCode = type_ == kEnterCode;
  resendButton_->setEnabled(count_ == 0);
  if (count_ == 0) {
    timer_.stop();
    return resendButton_->setTitle(localized(isCode ? "再次发送" : "重新发送验证邮件"));
  }
  resendButton_->setTitle(QString("%1(%2)").arg(localized(isCode ? "再次发送" : "重新发送")).arg(count_--));
}

void BindingViewController::storeResendData() const {
  if (type_ == kAwaitedEmail && count_ > 0) binding_memory::setResendSeconds(count_);
}

void BindingViewController::readResendData() {
  if (type_ != kAwaitedEmail) return;
  if (const int seconds = binding_memory::resendSeconds(); seconds > 0) startCountdown(seconds);
}
