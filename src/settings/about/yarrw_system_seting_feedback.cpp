#include "settings/about/yarrw_system_seting_feedback.h"

#include "platform/base/localized.h"
#include "platform/base/reachability.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/tree/phone.h"
#include "settings/about/feedback_mail.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/controls/ui_place_holder_text_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/geometry.h"
#include "utilities/theme.h"
#include "utilities/views.h"

namespace {

constexpr double kTextTop = 184;
constexpr double kFactsHeight = 152;  // what gives way to a keyboard

std::shared_ptr<Label> addGrey(View& parent, double x, double y, const QString& text) {
  return page::addText(parent, {x, y, page::width() - x - 10, 20}, text, 16, rgb(151, 151, 155));
}

}  // namespace

void YARRWSystemSetingFeedback::viewDidLoad() {
  setTitle(localized("feedBack"));
  view()->setBackgroundColor(page::kBackground);
  view()->setClipsToBounds(true);
  addFacts();
  addCheckBox();
  addGrey(*view(), 10, 160, localized("opinion"));
  addTextView();
  send_ = std::make_shared<BugBarButtonItem>(localized("sendMail"), [this](BarButtonItem&) { sendEmail(); });
  send_->setEnabled(false);
  navigationItem()->setRightItem(send_);
  key_buttons::confirmWith(send_->button(), key_buttons::Text::kLong);

  notices_.push_back(observe(kReachabilityChangedNotification, [this](const Notification&) { showFacts(); }));
  notices_.push_back(observe(keyboard::kWillShow, [this](const Notification& notice) {
    views::mimicKeyboardAnimations([&] { makeRoomForKeyboard(keyboard::frame(notice).height()); });
  }));
  notices_.push_back(observe(keyboard::kWillHide, [this](const Notification&) {
    views::mimicKeyboardAnimations([this] { makeRoomForKeyboard(0); });
  }));
}

void YARRWSystemSetingFeedback::viewWillAppear(bool animated) {
  SessionScreen::viewWillAppear(animated);
  // Where no keyboard would hide the facts, one can write at once.
  if (Phone::shared().keyboardHeight == 0) contentTextView_->becomeFirstResponder();
}

bool YARRWSystemSetingFeedback::holdsWork() const {
  return contentTextView_ && !contentTextView_->text().trimmed().isEmpty();
}

// Who writes may only want to be rid of what the input method proposes, or has touched the mouse.
bool YARRWSystemSetingFeedback::keyPressed(const QKeyEvent& event) {
  return (key_buttons::leadsBack(event) && holdsWork()) || SessionScreen::keyPressed(event);
}

void YARRWSystemSetingFeedback::addFacts() {
  for (const auto& fact : feedback_mail::facts()) {
    const double top = 10 + 30 * double(values_.size());
    frame::setWidth(*addGrey(*view(), 10, top, fact.caption), 90);
    values_.push_back(addGrey(*view(), 100, top, fact.value));
  }
}

void YARRWSystemSetingFeedback::showFacts() {
  const auto facts = feedback_mail::facts();
  for (size_t i = 0; i < facts.size(); ++i) values_[i]->setText(facts[i].value);
}

void YARRWSystemSetingFeedback::addCheckBox() {
  const Image checked = themeImage("check_selected");
  isSendLogButton_ = std::make_shared<Button>(QRectF(QPointF(10, 127), checked.size()));
  isSendLogButton_->setImage(themeImage("check_no"));
  isSendLogButton_->setImage(checked, Control::kSelected);
  isSendLogButton_->setSelected(true);
  isSendLogButton_->addAction(ControlEvent::kTouchUpInside,
                              [](Control& box) { box.setSelected(!box.isSelected()); });
  view()->addSubview(isSendLogButton_);
  frame::setCenterY(*addGrey(*view(), 20 + checked.size().width(), 0, localized("sendSysLog")),
                    isSendLogButton_->center().y());
}

void YARRWSystemSetingFeedback::addTextView() {
  contentTextView_ = std::make_shared<UIPlaceHolderTextView>(QRectF(10, kTextTop, page::width() - 20, 0));
  contentTextView_->setBackgroundColor(Qt::white);
  contentTextView_->setBorder(1, rgb(225, 225, 225));
  contentTextView_->setFont(Font::system(16));
  contentTextView_->setPlaceHolder(localized("请输入您的反馈意见、联系方式"));
  typing_.didChange = [this](TextView& editor) { send_->setEnabled(!editor.text().trimmed().isEmpty()); };
  contentTextView_->textDelegate = delegateOf(this, &YARRWSystemSetingFeedback::typing_);
  view()->addSubview(contentTextView_);
  makeRoomForKeyboard(0);
}

// A keyboard that takes no room on the screen leaves the facts where they are.
void YARRWSystemSetingFeedback::makeRoomForKeyboard(double height) {
  const double shift = height > 0 ? kFactsHeight : 0;
  view()->setBounds({QPointF(0, shift), view()->bounds().size()});
  frame::setHeight(*contentTextView_,
                   Phone::shared().applicationFrame().height() - 44 - kTextTop - 17 - height + shift);
}

void YARRWSystemSetingFeedback::sendEmail() {
  if (!PendingRequest::checkNetwork()) return;
  HPProgressHUD::showWithStatus(localized("邮件发送中"));
  feedback_mail::send(contentTextView_->text(), isSendLogButton_->isSelected(),
                      [self = weak(this)](bool isSent) {
                        HPProgressHUD::dismiss();
                        if (const auto screen = self.lock()) screen->didSend(isSent);
                      });
}

void YARRWSystemSetingFeedback::didSend(bool isSent) {
  const auto alert = AlertViewUtil::showAlertNoTitle(localized(isSent ? "weReceived" : "mailSendFail"));
  if (!isSent) return;
  alert->buttonActionHandler = [self = weak(this)](int) {
    if (const auto screen = self.lock()) way_back::pop(*screen);
  };
}
