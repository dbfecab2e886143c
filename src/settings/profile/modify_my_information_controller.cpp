#include "settings/profile/modify_my_information_controller.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/save_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "settings/account/account_api.h"
#include "settings/profile/own_card.h"
#include "store/account/account_store.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/rows/page.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "ui_kit/status/pending_request.h"
#include "utilities/geometry.h"
#include "utilities/text.h"

#include <QRegularExpression>

namespace {

using own_card::Field;

// By ModifyMyInformationController::Type. The name is the account service's, not the card's.
constexpr int kLimits[] = {60, 60, 64, 64, 256, 20};
constexpr Field kFields[] = {Field::kPost, Field::kRemark, Field::kMobile, Field::kTel, Field::kEmail};

}  // namespace

void ModifyMyInformationController::viewDidLoad() {
  view()->setBackgroundColor(page::kBackground);
  const Person* person = Accountx::currentAccount()->person();
  const QString stored = type_ != kName ? own_card::value(kFields[type_])
                         : person       ? person->name()
                                        : QString();
  const double bottom =
      type_ == kRemark ? addTextView(text::beginning(stored, kLimits[type_])) : addTextField(stored);
  charCountLabel_ = page::addLine(*view(), bottom + 5, {}, 12, white(1 / 3.0));
  charCountLabel_->setFrame(charCountLabel_->frame().adjusted(15, 0, -15, 0));
  charCountLabel_->setAlignment(TextAlignment::kRight);
  showCount();
  done_ = std::make_shared<BugBarButtonItem>(localized("confirm"), [this](BarButtonItem&) { done(); });
  navigationItem()->setRightItem(done_);
  key_buttons::confirmWith(done_->button());
}

double ModifyMyInformationController::addTextField(const QString& text) {
  const auto row = std::make_shared<View>(QRectF(-0.5, 25, page::width() + 1, 44));
  row->setBackgroundColor(Qt::white);
  row->setBorder(0.5, palette::hairline());
  view()->addSubview(row);
  const bool isNumber = type_ == kMobile || type_ == kTel;
  textField_ = std::make_shared<TextField>(row->bounds());
  textField_->setTextInsets({20, 0, 21, 0});
  textField_->setText(text);
  textField_->setClearButton(TextField::Show::kAlways);
  textField_->setHints(isNumber ? Qt::ImhDigitsOnly : Qt::ImhNoAutoUppercase);
  textField_->addAction(ControlEvent::kEditingChanged, [this](Control&) { limit(*textField_); });
  textField_->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) { done(); });
  fieldEvents_.shouldChangeCharacters = [isNumber, text](TextField&, TextRange, const QString& replacement) {
    // A number comes in groups, "(021) 5550 1004-302", and may have had other signs, which undoing brings
    // back.
    const QString digits = QString(replacement).remove(QRegularExpression("[-+ ()]"));
    return !isNumber || text::isNullString(digits) || text.contains(replacement) || text::isPureInt(digits);
  };
  textField_->delegate = delegateOf(this, &ModifyMyInformationController::fieldEvents_);
  row->addSubview(textField_);
  return frame::maxY(*row);
}

double ModifyMyInformationController::addTextView(const QString& text) {
  textView_ = std::make_shared<TextView>(QRectF(10, 10, page::width() - 20, 84));
  textView_->setBackgroundColor(Qt::white);
  textView_->setBorder(1, rgb(211, 211, 211));
  textView_->setFont(Font::system(16));
  textView_->setText(text);
  viewEvents_.didChange = [this](TextView& editor) { limit(editor); };
  textView_->textDelegate = delegateOf(this, &ModifyMyInformationController::viewEvents_);
  view()->addSubview(textView_);
  return frame::maxY(*textView_);
}

void ModifyMyInformationController::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (NavigationController* stack = navigationController()) stack->setNavigationBarHidden(false, false);
  textView_ ? textView_->becomeFirstResponder() : textField_->becomeFirstResponder();
}

QString ModifyMyInformationController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("cancel");
}

template <class Editor>
void ModifyMyInformationController::limit(Editor& editor) {
  if (editor.isComposing()) return;
  editor.shorten(kLimits[type_]);
  showCount();
}

void ModifyMyInformationController::showCount() {
  charCountLabel_->setText(QString("%1/%2").arg(typed().size()).arg(kLimits[type_]));
}

QString ModifyMyInformationController::typed() const {
  return textView_ ? textView_->text() : textField_->text();
}

void ModifyMyInformationController::done() {
  if (!done_->isEnabled() || !PendingRequest::checkNetwork()) return;
  if (type_ == kName) return changeNameWithText(typed());
  done_->setEnabled(false);
  own_card::change(kFields[type_], typed(), [self = weak(this)](bool succeeded) {
    const auto screen = self.lock();
    if (!screen) return;
    screen->done_->setEnabled(true);
    if (succeeded) way_back::pop(*screen);
  });
}

void ModifyMyInformationController::changeNameWithText(const QString& name) {
  account_api::send(weak(this), "changeName", {"name=" + name}, [this, name] {
    HPProgressHUD::dismiss();
    accountStore().save([&](SaveContext& save) {
      if (Person* person = Accountx::currentAccount()->personIn(save)) person->setName(name);
    });
    way_back::pop(*this);
  });
}
