#pragma once

#include "ui_kit/alerts/tq_alert_view.h"

class Button;

// Alerts and short notices in one call. Every screen tells and asks through these. Titles, messages and
// button titles are shown as given: look up keys with localized() first.
class AlertViewUtil {
 public:
  using Alert = std::shared_ptr<TQAlertView>;
  using Delegate = TQAlertView::Delegate;

  // The usual message, with one button.
  static Alert showAlertNoTitle(const QString& message);
  // Null when there is nothing to tell.
  static Alert showAlertWithMessage(const QString& message);
  static Alert showAlertWithMessage(const QString& message, const QString& title);
  static Alert showAlertWithMessage(const QString& message, const QString& title, Delegate delegate);
  // 0 is "cancel", 1 is "confirm".
  static Alert showAlertWithMessage(const QString& message, const QString& title, const QString& cancelTitle,
                                    Delegate delegate);
  // The other way round: 0 confirms, 1 cancels.
  static Alert showAlertWithMessage(const QString& message, const QString& title, const QString& confirmTitle,
                                    const QString& cancelTitle, Delegate delegate);

  static constexpr int kInputTag = 1000, kTableTag = 1001;
  static Alert showInputAlertWithMessage(const QString& message, const QString& title, Delegate delegate,
                                         std::weak_ptr<TQAlertFieldDelegate> textFieldDelegate);
  static Alert showAlertWithTitle(const QString& title, int dataSourceCount, Delegate delegate,
                                  std::weak_ptr<TableDataSource> rows,
                                  std::weak_ptr<TableDelegate> tableDelegate);
  static Alert showInfoAlertWithMessage(const QString& message, const QString& title, int type,
                                        const QString& cancelTitle, Delegate delegate);
  // Asks before something is forwarded: 0 "cancel", 1 "send".
  static Alert showTransmitTitle(const QString& title, const QString& message, Delegate delegate);
  // Without a button; the caller dismisses it.
  static Alert showProcessAlertWithTitle(const QString& title, const QString& message);

  static void dismissAllActionsheet();

  static void showToastWithMessage(const QString& message);
  // Why the servers can't be reached. Any thread, like the other toast.
  static void showNetWorkToast();

  // Keeps the middle of the button where it is.
  static void resizeTouchableAreaForButton(Button& button, const QSizeF& newSize);
};
