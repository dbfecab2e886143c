#include "contacts/lists/contacts_guide.h"

#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "utilities/images.h"

#include <QKeyEvent>

void contacts_guide::showOnce() {
  if (UserDefaults::standard().has(kShownKey)) return;
  UserDefaults::standard().set(kShownKey, "11");

  const QRectF screen = Phone::shared().screenBounds();
  const auto picture = std::make_shared<ImageView>(screen);
  picture->setImage(images::pngImageNamed("blue122/contact_guide"));
  picture->setUserInteractionEnabled(true);
  const auto words = std::make_shared<Label>(QRectF(20, 310, screen.width() - 40, 50));
  words->setText(localized("输入姓名或帐号查找同事，\n也可以按组织结构逐级浏览"));
  words->setNumberOfLines(2);
  words->setAlignment(TextAlignment::kCenter);
  words->setTextColor(Qt::white);
  picture->addSubview(words);
  const auto closeWindow = [shown = std::weak_ptr(picture)] {
    if (const auto living = shown.lock()) living->removeFromSuperview();
    TQAlertView::dismissAllAlertview();
  };
  // It points at the search field, which one then clicks.
  const auto tap = std::make_shared<TapGestureRecognizer>();
  tap->addAction([closeWindow](GestureRecognizer&) { closeWindow(); });
  picture->addGestureRecognizer(tap);
  const auto close = std::make_shared<Button>(QRectF(screen.width() - 40, 180, 32, 32));
  close->setImage(images::pngImageNamed("blue122/contact_guide_close"));
  close->addAction(ControlEvent::kTouchUpInside, [closeWindow](Control&) { closeWindow(); });
  picture->addSubview(close);

  // The alert only lends its window.
  const auto alert = TQAlertView::withTitle({}, {}, {}, {});
  alert->show();
  alert->setHidden(true);
  alert->backgroundView()->setHidden(true);
  alert->alertWindow()->addSubview(picture);
  alert->alertWindow()->keyHandler = [closeWindow](const QKeyEvent&) {
    closeWindow();
    return true;
  };
}
