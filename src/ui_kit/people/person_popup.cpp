#include "ui_kit/people/person_popup.h"

#include "api/accountx.h"
#include "api/router.h"
#include "api/shell.h"
#include "directory/department.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/alerts/overlay_window.h"
#include "ui_kit/alerts/tq_alert_view_tap_gesture_recognizer.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/images.h"
#include "utilities/views.h"

#include <QKeyEvent>
#include <QPainterPath>

namespace {

using Alert = std::shared_ptr<TQAlertView>;

std::weak_ptr<TQAlertView>& openPopup() {
  static std::weak_ptr<TQAlertView> alert;
  return alert;
}

// The buttons stand in the order given.
Alert makeAlert(const QString& message, const QString& left, const QString& right) {
  auto alert = TQAlertView::withTitle({}, message, {}, {}, {right, left});
  alert->needButtonSpacer = false;
  return alert;
}

void paintButton(TQAlertView& alert, int index, const QColor& normal, const QColor& pressed) {
  alert.setButtonBackgroundImage(images::imageWithColor(normal, {10, 10}), Control::kNormal, index);
  alert.setButtonBackgroundImage(images::imageWithColor(pressed, {10, 10}), Control::kHighlighted, index);
  alert.setButtonTitleColor(Qt::white, Control::kNormal, index);
}

void close(TQAlertView& alert) { alert.dismissWithClickedButtonIndex(alert.cancelButtonIndex()); }

// With its ways out: the cross, Esc, and a tap beside the box. Return presses the main button.
void showClosable(const Alert& alert, size_t main) {
  alert->show();
  const Image cross = images::pngImageNamed("blue122/close_icon");
  const double x = alert->containerView()->width() - 7 - cross.size().width();
  const auto button = std::make_shared<Button>(QRectF({x, 7}, cross.size()));
  button->setImage(cross);
  button->addAction(ControlEvent::kTouchUpInside, [&shown = *alert](Control&) { close(shown); });
  alert->containerView()->addSubview(button);

  views::removeAllGestureRecognizer(*alert);
  const auto beside = std::make_shared<TQAlertViewTapGestureRecognizer>();
  beside->exclusionView = alert->containerView();
  beside->addAction([&shown = *alert](GestureRecognizer&) { close(shown); });
  alert->addGestureRecognizer(beside);

  // It has no cancel button for Esc to press, and its main one needn't be the last.
  alert->alertWindow()->keyHandler = [meant = std::weak_ptr(alert), main](const QKeyEvent& event) {
    const auto shown = meant.lock();
    if (!shown) return false;
    if (event.key() == Qt::Key_Escape) {
      close(*shown);
    } else {
      shown->allButtons()[main]->sendActions(ControlEvent::kTouchUpInside);
    }
    return true;
  };
}

Image roundHead(const Image& avatar) {
  constexpr double kSide = 59, kFrame = 2;
  const Image box = images::pngImageNamed("blue122/Tel_head_box");
  return Image({kSide + 2 * kFrame, kSide + 2 * kFrame},
               [box, avatar](QPainter& painter, const QRectF& target) {
                 box.draw(painter, target);
                 const QRectF head = target.adjusted(kFrame, kFrame, -kFrame, -kFrame);
                 // A brush gives a smooth edge, which a clip does not.
                 const QImage pixels = avatar.toQImage(4 * kSide / avatar.size().width());
                 QImage plain = pixels;
                 plain.setDevicePixelRatio(1);
                 QBrush brush(plain);
                 brush.setTransform(QTransform::fromTranslate(head.x(), head.y())
                                        .scale(head.width() / plain.width(), head.height() / plain.height()));
                 painter.save();
                 painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
                 painter.setPen(Qt::NoPen);
                 painter.setBrush(brush);
                 painter.drawEllipse(head);
                 painter.restore();
               });
}

void addNameButton(TQAlertView& alert, Person* person) {
  const Image head = roundHead(person->originalAvatar());
  const auto button = std::make_shared<Button>();
  button->setImage(head);
  button->setImage(head, Control::kHighlighted);
  button->setTitle(person->name());
  button->setTitleColor(rgb(29, 147, 221));
  button->setTitleColor(Qt::lightGray, Control::kHighlighted);
  button->titleLabel()->setLineBreak(LineBreak::kTruncateTail);
  button->setHorizontalAlignment(HorizontalAlignment::kLeft);
  const QSizeF fitted = button->sizeThatFits({});
  const double most = alert.containerView()->width() - 40, wanted = fitted.width() + 25;
  button->setTitleInsets({wanted > most ? 15.0 : 25.0, 0, 0, 0});
  button->setFrame({30, 20, std::min(wanted, most), fitted.height()});
  button->addAction(ControlEvent::kTouchUpInside, [&alert, person](Control&) {
    const auto kept = ref(&alert);
    router::openPersonCard(person);
    close(alert);
  });
  alert.containerView()->addSubview(button);
}

}  // namespace

Alert person_popup::show(Person* person) {
  if (person->personId() == Accountx::currentAccount()->personId()) {
    router::openPersonCard(person);
    return nullptr;
  }
  const Alert alert = makeAlert({}, localized("消息"), localized("通话"));
  alert->contentInsets = {0, 0, 0, 30};
  paintButton(*alert, 0, rgb(250, 102, 56), rgb(250, 77, 25));
  const Image bubble = images::pngImageNamed("blue122/Data_icon_2");
  alert->allButtons()[0]->setImage(bubble);
  alert->allButtons()[0]->setImage(bubble, Control::kHighlighted);
  alert->allButtons()[0]->setTitleInsets({8, 0, 0, 0});
  alert->buttonActionHandler = [person](int index) {
    if (index == 0) router::openChatWithPerson(person);
    if (index == 1) checkIsolation(*person);
  };
  showClosable(alert, 0);
  addNameButton(*alert, person);
  openPopup() = alert;
  return alert;
}

void person_popup::dismiss() {
  if (const Alert alert = openPopup().lock()) close(*alert);
}

Alert person_popup::confirmBusinessCard(Person* person, const Person& partner) {
  const Alert alert =
      makeAlert(QString("您确定发送名片给 %1?").arg(partner.name()), localized("取消"), localized("发送"));
  alert->contentInsets = {0, 0, 0, 30};
  paintButton(*alert, 0, rgb(250, 102, 56), rgb(250, 77, 25));
  paintButton(*alert, 1, rgb(72, 192, 97), rgb(42, 165, 37));
  alert->buttonActionHandler = [person](int index) {
    if (index != 1) return;
    postNotification(kSendBusinessCardNotification, QVariant::fromValue(person->objectID()));
    if (const auto stack = Shell::shared()->navigationController()) stack->popViewControllerAnimated(true);
  };
  showClosable(alert, 1);
  return alert;
}

bool person_popup::checkIsolation(const Person& person) {
  const Person* const user = Accountx::currentAccount()->person();
  if (user && user->personState() & kStateNoChat) {
    HPProgressHUD::showErrorWithStatus(localized("chatSelfFirbid"), 2);
    return false;
  }
  if (person.personState() & kStateNoChat ||
      (person.department() && person.department()->state() & kStateNoChat)) {
    AlertViewUtil::showAlertNoTitle(localized("chatSomePersonFirbid") + person.name() + "，" +
                                    localized("chatFirbidCheck"));
    return false;
  }
  return true;
}
