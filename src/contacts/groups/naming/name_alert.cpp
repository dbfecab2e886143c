#include "contacts/groups/naming/name_alert.h"

#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/keyboard.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/alert_view_util.h"

NameAlert::NameAlert() {
  alertAnswers_->clickedButton = [this](TQAlertView& alert, int index) {
    if (index != alert.cancelButtonIndex()) didConfirm();
  };
  fieldAnswers_->shouldChangeCharacters = [this](TextField& field, TextRange range,
                                                 const QString& replacement) {
    return shouldChange(QString(field.text()).replace(range.location, range.length, replacement));
  };
  fieldAnswers_->shouldReturn = [this](TextField&) {
    if (const auto alert = alertView_.lock()) {
      key_buttons::pressIfInReach(*alert->allButtons()[size_t(alert->firstOtherButtonIndex())]);
    }
    return false;
  };
  fieldAnswers_->editingChanged = [this](TextField& field) { didChange(field.text()); };
  fieldAnswers_->shouldBeginEditing = [this](TextField& field) {
    const auto alert = alertView_.lock();
    if (alert && !field.isEditing()) orFrame_ = alert->containerView()->frame();
    return true;
  };
  fieldAnswers_->didBeginEditing = [this](TextField&) { moveAboveKeyboard(); };
  fieldAnswers_->didEndEditing = [this](TextField&) {
    const auto alert = alertView_.lock();
    if (alert && !orFrame_.isNull()) alert->setContainerViewY(orFrame_.y());
  };
  keyboard_ = observe(keyboard::kWillShow, [this](const Notification& notice) {
    keyboardHeight_ = std::max(keyboard::frame(notice).height(), kLeastKeyboard);
    moveAboveKeyboard();
  });
}

void NameAlert::show(const QString& title, const QString& text, const QString& placeholder) {
  const auto alert = AlertViewUtil::showInputAlertWithMessage({}, title, alertAnswers_, fieldAnswers_);
  alertView_ = alert;
  alert->inputTextField()->setText(text);
  alert->inputTextField()->setPlaceholder(placeholder);
  didChange(text);
}

void NameAlert::setConfirmEnabled(bool isEnabled) {
  const auto alert = alertView_.lock();
  if (!alert) return;
  const int index = alert->firstOtherButtonIndex();
  alert->allButtons()[size_t(index)]->setEnabled(isEnabled);
  alert->setButtonTitleColor(isEnabled ? rgb(19, 123, 248) : white(0.5), Control::kNormal, index);
}

void NameAlert::moveAboveKeyboard() {
  const auto alert = alertView_.lock();
  if (!alert || !alert->inputTextField()->isEditing()) return;
  alert->setContainerViewY(Phone::shared().applicationFrame().height() - keyboardHeight_ - orFrame_.height() -
                           20);
}
