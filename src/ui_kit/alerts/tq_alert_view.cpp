#include "ui_kit/alerts/tq_alert_view.h"

#include "platform/base/localized.h"
#include "platform/base/main_queue.h"
#include "platform/views/controls/button.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/alerts/overlay_window.h"
#include "utilities/theme.h"

#include <QKeyEvent>

namespace {

constexpr int kTableTag = 10000;  // delegates tell the alert's table from their own by it

const QColor kBox = rgb(232, 232, 232);
const QColor kTitleBand = rgb(210, 210, 210);
const QColor kPressed = rgb(217, 217, 217);
const QColor kFieldBorder = rgb(155, 155, 155);
const QColor kButtonTitle = rgb(19, 123, 248);

// Open alerts; they live by it.
std::vector<std::shared_ptr<TQAlertView>>& registry() {
  static auto* alerts = new std::vector<std::shared_ptr<TQAlertView>>;
  return *alerts;
}

}  // namespace

TQAlertView::TQAlertView() : View(Phone::shared().screenBounds()) {}
TQAlertView::~TQAlertView() = default;

std::shared_ptr<TQAlertView> TQAlertView::withTitle(const QString& title, const QString& message,
                                                    Delegate delegate, const QString& cancelButtonTitle,
                                                    const QStringList& otherButtonTitles) {
  auto alert = std::make_shared<TQAlertView>();
  alert->title_ = title;
  alert->message_ = message;
  alert->delegate = std::move(delegate);
  alert->cancelTitle_ = cancelButtonTitle;
  alert->build();
  for (const QString& other : otherButtonTitles) alert->addButtonWithTitle(other);
  return alert;
}

std::shared_ptr<TQAlertView> TQAlertView::withInput(const QString& title, const QString& message,
                                                    Delegate delegate,
                                                    std::weak_ptr<TQAlertFieldDelegate> fieldDelegate) {
  auto alert = withTitle(title, message, std::move(delegate), localized("cancel"), {localized("confirm")});
  alert->titleLabel_->setNumberOfLines(0);  // it has to say all, for the field takes the message's place
  alert->inputTextField_->setHidden(false);
  alert->inputTextFieldBG_->setHidden(false);
  alert->inputTextField_->delegate = fieldDelegate;
  alert->inputTextField_->addAction(ControlEvent::kEditingChanged, [fieldDelegate](Control& field) {
    ask(fieldDelegate, &TQAlertFieldDelegate::editingChanged, static_cast<TextField&>(field));
  });
  if (title.contains("分组")) alert->inputTextField_->setPlaceholder(localized("请输入分组名称"));
  return alert;
}

std::shared_ptr<TQAlertView> TQAlertView::withTable(const QString& title, int dataSourceCount,
                                                    Delegate delegate, std::weak_ptr<TableDataSource> rows,
                                                    std::weak_ptr<TableDelegate> tableDelegate) {
  auto alert = withTitle(title, {}, std::move(delegate), localized("cancel"), {localized("confirm")});
  alert->dataSourceCount_ = dataSourceCount;
  alert->tableView_->setHidden(dataSourceCount < 1);
  alert->tableView_->setBounces(dataSourceCount >= 4);
  alert->tableView_->setDataSource(std::move(rows));
  alert->tableView_->setDelegate(std::move(tableDelegate));
  return alert;
}

std::shared_ptr<TQAlertView> TQAlertView::withInfo(const QString& title, const QString& message, int infoType,
                                                   Delegate delegate, const QString& cancelButtonTitle) {
  auto alert = withTitle(title, message, std::move(delegate), cancelButtonTitle);
  alert->infoType_ = infoType;
  alert->infoImageView_->setHidden(false);
  if (infoType >= 0 && infoType <= 2) {
    alert->infoImageView_->setImage(themeImage("blue122/icon_attention_2"));
  }
  return alert;
}

void TQAlertView::build() {
  alertWindow_ = std::make_shared<OverlayWindow>();
  alertWindow_->keyHandler = [alert = weak(this)](const QKeyEvent& event) {
    const auto kept = alert.lock();
    return kept && kept->keyPressedInWindow(event);
  };

  backgroundView_ = std::make_shared<ImageView>(bounds());
  backgroundView_->setBackgroundColor(white(0, 0.4));
  addSubview(backgroundView_);

  const double side = Phone::shared().applicationFrame().width();
  containerView_ = std::make_shared<ImageView>(
      QRectF(containerLeftInset, 0, side - containerLeftInset - containerRightInset, side / 2));
  containerView_->setBackgroundColor(kBox);
  containerView_->setCornerRadius(5);
  containerView_->setClipsToBounds(true);
  containerView_->setUserInteractionEnabled(true);
  addSubview(containerView_);

  titleLabel_ = std::make_shared<Label>();
  titleLabel_->setBackgroundColor(kTitleBand);
  titleLabel_->setAlignment(TextAlignment::kCenter);
  titleLabel_->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  titleLabel_->setText(title_);
  containerView_->addSubview(titleLabel_);

  messageScrollView_ = std::make_shared<ScrollView>();
  containerView_->addSubview(messageScrollView_);
  messageLabel_ = std::make_shared<Label>();
  messageLabel_->setAlignment(TextAlignment::kCenter);
  messageLabel_->setNumberOfLines(0);
  messageLabel_->setLineBreak(LineBreak::kWordWrap);
  messageLabel_->setText(message_);
  messageScrollView_->addSubview(messageLabel_);

  inputTextFieldBG_ = std::make_shared<View>(QRectF(0, 0, 251, 36));
  inputTextFieldBG_->setBackgroundColor(Qt::white);
  inputTextFieldBG_->setCornerRadius(5);
  inputTextFieldBG_->setBorder(0.5, kFieldBorder);
  inputTextFieldBG_->setHidden(true);
  containerView_->addSubview(inputTextFieldBG_);
  inputTextField_ = std::make_shared<TextField>();
  inputTextField_->setTextColor(Qt::black);
  inputTextField_->setTextInsets({5, 0, 5, 0});
  inputTextField_->setHidden(true);
  inputTextFieldBG_->addSubview(inputTextField_);

  tableView_ = std::make_shared<TableView>(containerView_->bounds());
  tableView_->setBackgroundColor(Qt::transparent);
  tableView_->setHidden(true);
  tableView_->setBounces(false);
  tableView_->setTag(kTableTag);
  tableView_->setSeparatorStyle(SeparatorStyle::kNone);
  tableView_->setTableFooterView(std::make_shared<View>());
  containerView_->addSubview(tableView_);

  infoImageView_ = std::make_shared<ImageView>(QRectF(0, 0, 33, 30));
  infoImageView_->setHidden(true);
  containerView_->addSubview(infoImageView_);

  if (!cancelTitle_.isNull()) {
    buttons_.push_back(makeButton(cancelTitle_));
    buttons_[0]->setBackgroundColor(kBox);
  }
}

std::shared_ptr<Button> TQAlertView::makeButton(const QString& title) {
  auto button = std::make_shared<Button>();
  button->setTitle(title);
  button->setTitleColor(kButtonTitle);
  button->setBackgroundImage(Image::solid(kPressed), Control::kHighlighted);
  button->addAction(ControlEvent::kTouchUpInside, [this](Control& pressed) {
    runOnMain([alert = ref(this), button = ref(&pressed)] {
      alert->press(static_cast<const Button*>(button.get()));
    });
  });
  containerView_->addSubview(button);
  return button;
}

void TQAlertView::addButtonWithTitle(const QString& title) {
  otherTitles_.push_back(title);
  const auto button = makeButton(title);
  button->setTitleInsets({10, 0, 0, 0});
  if (!cancelTitle_.isNull()) buttons_[0]->setTitleColor(Qt::black);
  // Without a cancel button the first title stays last: screens count on these indices.
  const bool isBeforeFirst = cancelTitle_.isNull() && !buttons_.empty();
  buttons_.insert(isBeforeFirst ? buttons_.end() - 1 : buttons_.end(), button);
}

QString TQAlertView::buttonTitleAtIndex(int index) const {
  if (index < 0) return {};
  if (index == cancelButtonIndex()) return cancelTitle_;
  return firstOtherButtonIndex() < 0 ? QString() : otherTitles_.value(index - firstOtherButtonIndex());
}

void TQAlertView::setTitle(const QString& title) {
  title_ = title;
  titleLabel_->setText(title);
}

void TQAlertView::setMessage(const QString& message) {
  message_ = message;
  messageLabel_->setText(message);
}

void TQAlertView::setButtonTitleColor(const QColor& color, unsigned state, int index) {
  buttons_.at(size_t(index))->setTitleColor(color, state);
}

void TQAlertView::setButtonBackgroundImage(const Image& image, unsigned state, int index) {
  buttons_.at(size_t(index))->setBackgroundImage(image, state);
  buttons_[size_t(index)]->setBackgroundColor(containerView_->backgroundColor());
  buttonSizes_.erase(index);
}

void TQAlertView::setButtonBackgroundImage(const Image& image, unsigned state, const QSizeF& size,
                                           int index) {
  setButtonBackgroundImage(image, state, index);
  buttonSizes_[index] = size;
}

void TQAlertView::setButtonImage(const Image& image, unsigned state, const QSizeF& size, int index) {
  buttons_.at(size_t(index))->setImage(image, state);
  buttons_[size_t(index)]->setBackgroundColor(containerView_->backgroundColor());
  buttonSizes_[index] = size;
}

void TQAlertView::setContainerViewY(double y) {
  const QRectF frame = containerView_->frame();
  containerView_->setFrame({frame.x(), y, frame.width(), frame.height()});
}

void TQAlertView::show() { showWithLevel(10); }

void TQAlertView::showWithLevel(double level) {
  if (superview()) return;  // it is there already
  dismissAllAlertview();
  runOnMain([alert = ref(this), level] { alert->present(level); });
}

void TQAlertView::present(double level) {
  if (isDismissed_ || superview()) return;
  dismissAllAlertview();  // one that was asked for in the same turn
  alertWindow_->open(kWindowLevelNormal + level);
  layoutInWindow(*alertWindow_);
  setAlpha(0);
  alertWindow_->addSubview(ref(this));
  registry().push_back(ref(this));
  ask(delegate, &TQAlertViewDelegate::willPresent, *this);
  animate(
      {0.25}, [this] { setAlpha(1); },
      [alert = ref(this)](bool) {
        if (alert->isDismissed_) return;
        alert->isVisible_ = true;
        ask(alert->delegate, &TQAlertViewDelegate::didPresent, *alert);
      });
  if (!inputTextField_->isHidden()) inputTextField_->becomeFirstResponder();
}

void TQAlertView::press(const Button* button) {
  if (isDismissed_) return;
  const auto place = std::find_if(buttons_.begin(), buttons_.end(),
                                  [button](const auto& other) { return other.get() == button; });
  const int index = int(place - buttons_.begin());
  // Whoever hears of it may show the next alert, which dismisses this one: still by this button.
  pressed_ = index;
  if (buttonActionHandler) {
    buttonActionHandler(index);
  } else {
    ask(delegate, &TQAlertViewDelegate::clickedButton, *this, index);
  }
  dismissWithClickedButtonIndex(index);
}

bool TQAlertView::keyPressedInWindow(const QKeyEvent& event) {
  const bool isEscape = event.key() == Qt::Key_Escape;
  // Without a cancel button Esc answers only what has a single answer.
  if (buttons_.empty() || (isEscape && cancelTitle_.isNull() && buttons_.size() > 1)) return true;
  (isEscape ? buttons_.front() : buttons_.back())->sendActions(ControlEvent::kTouchUpInside);
  return true;
}

void TQAlertView::endInput() {
  inputTextField_->resignFirstResponder();
  inputTextField_->delegate.reset();
  inputTextField_->setText({});
  inputTextField_->setEnabled(false);
  inputTextField_->setHidden(true);
  inputTextField_->removeFromSuperview();
}

void TQAlertView::dismissWithClickedButtonIndex(int index) {
  if (isDismissed_) return;
  isDismissed_ = true;
  const auto self = ref(this);
  const bool wasEditing = inputTextField_->isFirstResponder();
  endInput();
  ask(delegate, &TQAlertViewDelegate::willDismiss, *this, index);
  animate(
      {wasEditing ? 0.5 : 0.25}, [this] { setAlpha(0); },
      [self, index](bool) {
        self->removeFromSuperview();
        self->alertWindow_->setHidden(true);
        self->isVisible_ = false;
        ask(self->delegate, &TQAlertViewDelegate::didDismiss, *self, index);
      });
  alertWindow_->park();
  std::erase(registry(), self);
}

void TQAlertView::dismissAllAlertview() {
  for (const auto& alert : allAlertView()) {
    alert->dismissWithClickedButtonIndex(alert->pressed_.value_or(alert->cancelButtonIndex()));
  }
}

std::vector<std::shared_ptr<TQAlertView>> TQAlertView::allAlertView() { return registry(); }

std::shared_ptr<TQAlertView> TQAlertView::currentAletView() {
  for (const auto& alert : registry()) {
    if (alert->isVisible()) return alert;
  }
  return nullptr;
}

void TQAlertView::popUpAnimation(const std::shared_ptr<View>& view) {
  view->setTransform(QTransform::fromScale(0, 0));
  const auto scale = [view](double to) { return [=] { view->setTransform(QTransform::fromScale(to, to)); }; };
  animate({0.2}, scale(1.1),
          [=](bool) { animate({0.1}, scale(0.9), [=](bool) { animate({0.1}, scale(1)); }); });
}
