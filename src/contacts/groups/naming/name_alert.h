#pragma once

#include "platform/base/notification_center.h"
#include "ui_kit/alerts/tq_alert_view.h"

// An alert in which a name is typed, and which stands clear of the keyboard meanwhile. A screen keeps it as a
// member; the blocks end with it.
class NameAlert {
 public:
  NameAlert();

  // Asked with the text as it would be after each change.
  std::function<bool(const QString& proposed)> shouldChange;
  std::function<void(const QString& text)> didChange;
  std::function<void()> didConfirm;

  void show(const QString& title, const QString& text = {}, const QString& placeholder = {});
  void setConfirmEnabled(bool isEnabled);

 private:
  void moveAboveKeyboard();

  std::weak_ptr<TQAlertView> alertView_;
  QRectF orFrame_;  // of its box, before the keyboard came
  const std::shared_ptr<TQAlertViewDelegate> alertAnswers_ = std::make_shared<TQAlertViewDelegate>();
  const std::shared_ptr<TQAlertFieldDelegate> fieldAnswers_ = std::make_shared<TQAlertFieldDelegate>();
  Observation keyboard_;
  static constexpr double kLeastKeyboard = 216;
  static inline double keyboardHeight_ = kLeastKeyboard;
};
