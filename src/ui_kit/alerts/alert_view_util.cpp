#include "ui_kit/alerts/alert_view_util.h"

#include "api/singleton_object.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/spinner.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/alerts/qxr_actionsheet.h"
#include "ui_kit/alerts/right_angle_action_sheet.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/text.h"

namespace {

void closeMenu() {
  if (const auto menu = QXRActionsheet::getShowingQxrActionsheet()) menu->cancel();
}

AlertViewUtil::Alert showAlone(const AlertViewUtil::Alert& alert) {
  AlertViewUtil::dismissAllActionsheet();
  alert->show();
  return alert;
}

}  // namespace

AlertViewUtil::Alert AlertViewUtil::showAlertNoTitle(const QString& message) {
  return showAlone(TQAlertView::withTitle({}, message, {}, localized("confirm")));
}

AlertViewUtil::Alert AlertViewUtil::showAlertWithMessage(const QString& message) {
  if (text::isNullString(message)) return nullptr;
  return showAlertWithMessage(message, localized("prompt"));
}

// Leaves an action sheet open, unlike the others: it may tell something about it.
AlertViewUtil::Alert AlertViewUtil::showAlertWithMessage(const QString& message, const QString& title) {
  closeMenu();
  auto alert = TQAlertView::withTitle(title, message, {}, localized("confirm"));
  alert->show();
  return alert;
}

AlertViewUtil::Alert AlertViewUtil::showAlertWithMessage(const QString& message, const QString& title,
                                                         Delegate delegate) {
  return showAlone(TQAlertView::withTitle(title, message, std::move(delegate), localized("confirm")));
}

AlertViewUtil::Alert AlertViewUtil::showAlertWithMessage(const QString& message, const QString& title,
                                                         const QString& cancelTitle, Delegate delegate) {
  return showAlone(
      TQAlertView::withTitle(title, message, std::move(delegate), cancelTitle, {localized("confirm")}));
}

AlertViewUtil::Alert AlertViewUtil::showAlertWithMessage(const QString& message, const QString& title,
                                                         const QString& confirmTitle,
                                                         const QString& cancelTitle, Delegate delegate) {
  return showAlone(TQAlertView::withTitle(title, message, std::move(delegate), confirmTitle, {cancelTitle}));
}

AlertViewUtil::Alert AlertViewUtil::showInputAlertWithMessage(
    const QString& message, const QString& title, Delegate delegate,
    std::weak_ptr<TQAlertFieldDelegate> textFieldDelegate) {
  auto alert = TQAlertView::withInput(title, message, std::move(delegate), std::move(textFieldDelegate));
  alert->setTag(kInputTag);
  return showAlone(alert);
}

AlertViewUtil::Alert AlertViewUtil::showAlertWithTitle(const QString& title, int dataSourceCount,
                                                       Delegate delegate, std::weak_ptr<TableDataSource> rows,
                                                       std::weak_ptr<TableDelegate> tableDelegate) {
  auto alert = TQAlertView::withTable(title, dataSourceCount, std::move(delegate), std::move(rows),
                                      std::move(tableDelegate));
  alert->setTag(kTableTag);
  return showAlone(alert);
}

AlertViewUtil::Alert AlertViewUtil::showInfoAlertWithMessage(const QString& message, const QString& title,
                                                             int type, const QString& cancelTitle,
                                                             Delegate delegate) {
  return showAlone(TQAlertView::withInfo(title, message, type, std::move(delegate), cancelTitle));
}

AlertViewUtil::Alert AlertViewUtil::showTransmitTitle(const QString& title, const QString& message,
                                                      Delegate delegate) {
  auto alert =
      TQAlertView::withTitle(title, message, std::move(delegate), localized("cancel"), {localized("send")});
  const auto& label = alert->messageLabel();
  label->setTextColor(white(0.5));
  label->setFont(Font::system(14));
  label->setAlignment(TextAlignment::kLeft);
  label->setNumberOfLines(3);
  label->setLineBreak(LineBreak::kTruncateTail);
  alert->contentInsets = {13, 0, 14, 14};
  return showAlone(alert);
}

AlertViewUtil::Alert AlertViewUtil::showProcessAlertWithTitle(const QString& title, const QString& message) {
  auto alert = TQAlertView::withTitle(title, message, {}, {});
  const auto spinner = std::make_shared<Spinner>(Spinner::Kind::kWhiteLarge);
  spinner->setFrame({125, 50, 30, 30});
  spinner->startAnimating();
  alert->addSubview(spinner);
  alert->show();
  return alert;
}

void AlertViewUtil::dismissAllActionsheet() {
  closeMenu();
  RightAngleActionSheet::dismissActionSheets();
}

void AlertViewUtil::showToastWithMessage(const QString& message) {
  HPProgressHUD::showErrorWithStatus(message, 1);
}

void AlertViewUtil::showNetWorkToast() {
  // It comes unasked, again and again while the servers are away, and the user goes on reading below it.
  HPProgressHUD::showWithMaskType(HPProgressHUD::Mask::kNone);
  if (SingletonObject::getWNetWorkStatus() == 0) {
    HPProgressHUD::dismissWithError(localized("当前网络不可用，请检查您的网络设置！"), 2);
  } else {
    HPProgressHUD::dismissWithError(localized("连接服务器失败！"), 1);
  }
}

void AlertViewUtil::resizeTouchableAreaForButton(Button& button, const QSizeF& newSize) {
  const QPointF middle = button.center();
  button.setBounds({button.bounds().topLeft(), newSize});
  button.setCenter(middle);
}
