#include "settings/login/host_ip_view_controller.h"

#include "api/accountx.h"
#include "platform/base/localized.h"
#include "platform/base/user_defaults.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/navigation_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "utilities/text.h"

#include <QHostAddress>
#include <QRegularExpression>

namespace {

bool isDigits(const QString& text) {
  return std::all_of(text.begin(), text.end(), [](QChar letter) { return letter >= '0' && letter <= '9'; });
}

// Not an address of the web, nor one with its port behind it.
bool isHost(const QString& text) {
  static const QRegularExpression name(R"(^[^\s/:：@?#]+$)");
  return name.match(text).hasMatch() || !QHostAddress(text).isNull();
}

bool isPort(const QString& text) { return text.toInt() > 0 && text.toInt() <= 0xFFFF; }

}  // namespace

std::shared_ptr<HostIpViewController> HostIpViewController::withType(Type type) {
  const std::shared_ptr<HostIpViewController> screen(new HostIpViewController(type));
  screen->textView_->textDelegate = delegateOf(screen.get(), &HostIpViewController::edits_);
  return screen;
}

HostIpViewController::HostIpViewController(Type type)
    : type_(type), textView_(std::make_shared<TextView>()), count_(std::make_shared<Label>()) {
  edits_.shouldChangeText = [this](TextView& editor, TextRange, const QString& text) {
    // A copied line may bring its end along, and a number the blank behind it.
    const bool hasMore = text.endsWith('\n') || (type_ == kPort && text.endsWith(' '));
    if (const QString line = text::trim(text); hasMore && !line.isEmpty()) {
      editor.insertText(line);
      return false;
    }
    return !text.contains('\n') && (type_ == kHost || isDigits(text));
  };
  edits_.didChange = [this](TextView&) { keepToLimit(); };
}

void HostIpViewController::setText(const QString& text) {
  textView_->setText(text);
  keepToLimit();
}

void HostIpViewController::viewDidLoad() {
  view()->setBackgroundColor(rgb(237, 237, 243));
  const double width = view()->width();
  textView_->setFrame({0, 15, width, 40});
  textView_->setBackgroundColor(Qt::white);
  textView_->setFont(Font::system(16));
  textView_->setTextInsets({10, 10, 10, 10});
  view()->addSubview(textView_);
  count_->setFrame({15, 60, width - 30, 20});
  count_->setAlignment(TextAlignment::kRight);
  count_->setFont(Font::system(13));
  count_->setTextColor(palette::secondaryText());
  view()->addSubview(count_);
  navigationItem()->setRightItem(BarButtonItem::done([this](BarButtonItem&) { done(); }));
  key_buttons::confirmWith(navigationItem()->rightItems().front()->button());
}

void HostIpViewController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  keepToLimit();
  textView_->becomeFirstResponder();
}

void HostIpViewController::keepToLimit() {
  if (maxInputNum_ > 0 && !textView_->isComposing()) textView_->shorten(maxInputNum_);
  count_->setText(QString("%1/%2").arg(textView_->text().size()).arg(maxInputNum_));
}

void HostIpViewController::done() {
  const QString text = text::trim(textView_->text());
  if (type_ == kHost ? !isHost(text) : !isPort(text)) {
    AlertViewUtil::showAlertNoTitle(localized(type_ == kHost ? "checkHostInput" : "checkPortInput"));
    return;
  }
  UserDefaults::standard().set(type_ == kHost ? Accountx::kServerHost : Accountx::kServerPort, text);
  navigationController()->popViewControllerAnimated(true);
}
