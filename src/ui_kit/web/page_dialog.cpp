#include "ui_kit/web/page_dialog.h"

#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/text_field.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/text.h"

void showPageDialog(WebView& page, const std::shared_ptr<WebDialog>& dialog) {
  constexpr int kMostCharacters = 500;
  if (!page.window()) return;
  const QString text = text::beginning(dialog->text, kMostCharacters);
  // Nobody is to take it for the program's own word.
  const QString host = dialog->host.isEmpty() ? localized("网页") : dialog->host;
  AlertViewUtil::Alert alert;
  switch (dialog->kind) {
    case WebDialog::kAlert:
      alert = AlertViewUtil::showAlertWithMessage(text, host, AlertViewUtil::Delegate());
      break;
    case WebDialog::kConfirm:
      alert = AlertViewUtil::showAlertWithMessage(text, host, localized("cancel"), {});
      break;
    case WebDialog::kPrompt:
      alert = AlertViewUtil::showInputAlertWithMessage({}, host + '\n' + text, {}, {});
      alert->inputTextField()->setText(dialog->proposal);
      alert->inputTextField()->addAction(ControlEvent::kEditingDidEndOnExit, [alert = alert.get()](Control&) {
        key_buttons::pressIfInReach(*alert->allButtons().back());
      });
  }
  // The script goes on when the alert has gone, however that came about.
  alert->buttonActionHandler = [dialog, alert = alert.get()](int index) {
    if (index != alert->cancelButtonIndex()) dialog->answer = alert->inputTextField()->text();
  };
}
