#include "app/login/login_form.h"

#include "app/login/account_table_cell.h"
#include "platform/base/localized.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/motion/animation.h"
#include "platform/views/text/label.h"
#include "platform/views/text/text_layout.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/controls/round_button.h"
#include "ui_kit/controls/round_text_field.h"
#include "utilities/device.h"
#include "utilities/images.h"
#include "utilities/theme.h"

#include <QLinearGradient>
#include <QPainterPath>

namespace {

constexpr double kMargin = 24;
constexpr double kFieldHeight = RoundTextField::kHeight;
constexpr double kRowHeight = kFieldHeight;  // a single name hides the field below it
constexpr double kFieldsTop = 262;           // below the coloured part

}  // namespace

std::shared_ptr<LoginForm> LoginForm::withFrame(const QRectF& frame) {
  const std::shared_ptr<LoginForm> form(new LoginForm(frame));
  form->namesTable_->setDataSource(delegateOf(form.get(), &LoginForm::rows_));
  form->namesTable_->setDelegate(delegateOf(form.get(), &LoginForm::events_));
  form->password_->delegate = delegateOf(form.get(), &LoginForm::passwordEdits_);
  return form;
}

LoginForm::LoginForm(const QRectF& frame) : View(frame) {
  setBackgroundColor(Qt::white);
  sign_ = std::make_shared<ImageView>();
  addSubview(sign_);
  title_ = std::make_shared<Label>();
  title_->setText("YarrowenW");
  title_->setFont(Font::boldSystem(22));
  title_->setTextColor(Qt::white);
  title_->setAlignment(TextAlignment::kCenter);
  addSubview(title_);

  version_ = std::make_shared<Label>();
  version_->setText("V" + application::shortVersion());
  notice_ = std::make_shared<Label>();
  for (const auto& label : {version_, notice_}) {
    label->setFont(Font::system(12));
    label->setTextColor(palette::placeholder());
    label->setAlignment(TextAlignment::kCenter);
    addSubview(label);
  }

  fields_ = std::make_shared<View>();
  addSubview(fields_);
  name_ = makeField("login_name", localized("帐号"));
  name_->setHints(Qt::ImhEmailCharactersOnly | Qt::ImhNoPredictiveText | Qt::ImhNoAutoUppercase);
  name_->addAction(ControlEvent::kEditingChanged, [this](Control&) {
    if (isPasswordKnown_) setPassword(false);  // it was another account's
  });
  name_->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) {
    if (name().trimmed().isEmpty()) return;  // one Return too many for what stood above
    if (password_->text().isEmpty()) {
      password_->becomeFirstResponder();
    } else {
      submit();
    }
  });
  arrow_ = std::make_shared<Button>(QRectF(0, 0, 40, kFieldHeight));
  arrow_->setImage(images::pngImageNamed("login_arrow"));
  arrow_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { toggleNames(); });

  password_ = makeField("login_password", localized("密码"));
  password_->setSecure(true);
  password_->addAction(ControlEvent::kEditingDidBegin, [this](Control&) {
    if (!isPasswordKnown_) password_->selectAll();  // whoever comes back to it types it anew
  });
  password_->addAction(ControlEvent::kEditingDidEndOnExit, [this](Control&) { submit(); });

  login_ = std::make_shared<RoundButton>(localized("登录"));
  login_->addAction(ControlEvent::kTouchUpInside, [this](Control&) { submit(); });
  fields_->addSubview(login_);
  key_buttons::confirmWith(login_);
  more_ = std::make_shared<Button>();
  more_->setTitle(localized("登录设置"));
  more_->setFont(Font::system(14));
  more_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    closeNames();
    if (moreOption) moreOption();
  });
  fields_->addSubview(more_);

  passwordEdits_.shouldChangeCharacters = [this](TextField& field, TextRange, const QString& text) {
    if (!isPasswordKnown_) return true;
    isPasswordKnown_ = false;
    field.setText(text);
    edited();
    return false;
  };
  passwordEdits_.shouldClear = [this](TextField&) {
    isPasswordKnown_ = false;
    return true;
  };
  makeNames();
  setTheme();
}

LoginForm::~LoginForm() = default;

void LoginForm::makeNames() {
  namesBox_ = std::make_shared<View>();
  namesBox_->setBackgroundColor(Qt::white);
  namesBox_->setCornerRadius(10);
  namesBox_->setClipsToBounds(true);
  namesBox_->setBorder(0.5, palette::hairline());
  namesBox_->setHidden(true);
  namesTable_ = std::make_shared<TableView>();
  namesTable_->setRowHeight(kRowHeight);
  namesBox_->addSubview(namesTable_);
  fields_->addSubview(namesBox_);
  rows_.numberOfRows = [this](TableView&, int) { return int(names_.size()); };
  rows_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = std::dynamic_pointer_cast<AccountTableCell>(table.dequeueReusableCell("logincell"));
    if (!cell) cell = std::make_shared<AccountTableCell>(CellStyle::kDefault, "logincell");
    const QString name = names_.value(path.row);
    cell->textLabel()->setText(name);
    cell->deleteButton()->removeActions(ControlEvent::kTouchUpInside);
    cell->deleteButton()->addAction(ControlEvent::kTouchUpInside, [this, name](Control&) {
      if (deleteName) deleteName(name);
    });
    return cell;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, true);
    if (choose) choose(names_.value(path.row));
    closeNames();
  };
}

std::shared_ptr<RoundTextField> LoginForm::makeField(const QString& picture, const QString& placeholder) {
  const auto field = std::make_shared<RoundTextField>(picture, placeholder);
  field->addAction(ControlEvent::kEditingChanged, [this](Control&) { edited(); });
  field->addAction(ControlEvent::kEditingDidBegin, [this](Control&) { closeNames(); });
  fields_->addSubview(field);
  return field;
}

void LoginForm::setTheme() {
  sign_->setImage(themeImage("About_logo"));
  for (const auto& field : {name_, password_}) field->showTheme();
  login_->showTheme();
  more_->setTitleColor(palette::secondaryText());
  more_->setTitleColor(ThemeManager::themeButtonColor(), Control::kHighlighted);
  edited();
  setNeedsDisplay();
}

QString LoginForm::name() const { return name_->text(); }

std::optional<QString> LoginForm::typedPassword() const {
  return isPasswordKnown_ ? std::nullopt : std::optional(password_->text());
}

void LoginForm::setName(const QString& name) {
  name_->setText(name);
  edited();
}

void LoginForm::setPassword(bool isKnown) {
  isPasswordKnown_ = isKnown;
  password_->setText(isKnown ? QString(kKnownLength, '*') : QString());
  edited();
}

void LoginForm::offerCaret() {
  if (!name_->isFirstResponder() && !password_->isFirstResponder()) moveCaret();
}

void LoginForm::moveCaret() {
  if (window() && Phone::shared().keyboardHeight == 0)
    (name().isEmpty() ? name_ : password_)->becomeFirstResponder();
  // Whoever was refused types it anew, perhaps after mending the name.
  if (!isPasswordKnown_) password_->selectAll();
}

void LoginForm::edited() {
  login_->setEnabled(!name_->text().trimmed().isEmpty() && !password_->text().isEmpty());
  setNeedsLayout();
}

// In a size at which it is seen whole.
void LoginForm::fitName() {
  constexpr double kUsual = 16, kSmallest = 10;
  const TextLayout usual({name(), Font::system(kUsual)}, {},
                         {TextLayout::kUnlimited, TextLayout::kUnlimited});
  const double room = name_->textRect(name_->bounds()).width();
  const double fitting = std::floor(kUsual * room / std::max(usual.size().width(), 1.0));
  name_->setFont(Font::system(std::clamp(fitting, kSmallest, kUsual)));
}

void LoginForm::submit() {
  if (!login_->isEnabled()) return;
  closeNames();
  if (login) login();
}

void LoginForm::setNames(const QStringList& names) {
  names_ = names;
  name_->setRightView(names.isEmpty() ? nullptr : arrow_);
  if (names.isEmpty()) closeNames();
  namesTable_->reloadData();
  setNeedsLayout();
}

void LoginForm::toggleNames() {
  if (!namesBox_->isHidden()) return closeNames();
  endEditing();
  namesBox_->setHidden(false);
  namesBox_->setAlpha(0);
  setNeedsLayout();
  animate({0.2}, [this] {
    namesBox_->setAlpha(1);
    arrow_->imageView()->setTransform(QTransform().rotate(180));
  });
}

void LoginForm::closeNames() {
  if (namesBox_->isHidden()) return;
  namesBox_->setHidden(true);
  setNeedsLayout();
  animate({0.2}, [this] { arrow_->imageView()->setTransform({}); });
  offerCaret();  // the list had taken it
}

void LoginForm::setNotice(const QString& notice) { notice_->setText(notice); }

void LoginForm::layoutSubviews() {
  View::layoutSubviews();
  const double width = this->width();
  sign_->setFrame({(width - 84) / 2, 58, 84, 84});
  title_->setFrame({0, 154, width, 28});
  fields_->setFrame({0, kFieldsTop, width, height() - kFieldsTop});
  const double inner = width - 2 * kMargin;
  name_->setFrame({kMargin, 0, inner, kFieldHeight});
  fitName();
  password_->setFrame({kMargin, 60, inner, kFieldHeight});
  login_->setFrame({kMargin, 132, inner, kFieldHeight});
  more_->setFrame({(width - 120) / 2, 190, 120, 40});
  namesBox_->setFrame({kMargin, password_->frame().top(), inner, kRowHeight * double(names_.size())});
  namesTable_->setFrame(namesBox_->bounds());
  // Or half of one would look out from below the list.
  for (Button* button : std::initializer_list<Button*>{login_.get(), more_.get()}) {
    button->setHidden(!namesBox_->isHidden() && namesBox_->frame().intersects(button->frame()));
  }
  version_->setFrame({0, height() - 44, width, 16});
  notice_->setFrame({0, height() - 26, width, 16});
}

// The coloured part with its round lower edge.
void LoginForm::draw(QPainter& painter) {
  const double width = this->width();
  QPainterPath shape;
  shape.lineTo(width, 0);
  shape.lineTo(width, 196);
  shape.quadTo(width / 2, 248, 0, 196);
  shape.closeSubpath();
  QLinearGradient gradient(0, 0, width * 0.6, 230);
  gradient.setColorAt(0, ThemeManager::themeButtonColorHighlight());
  gradient.setColorAt(1, ThemeManager::themeStatusbarNoticeBackgroundColor());
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.fillPath(shape, gradient);

  // Two bubbles in the background, one of them half outside.
  for (const QRectF& bubble : {QRectF(width - 96, -44, 170, 170), QRectF(-58, 92, 132, 132)}) {
    QPainterPath circle;
    circle.addEllipse(bubble);
    painter.fillPath(circle.intersected(shape), white(1, 0.1));
  }
}

void LoginForm::touchesEnded(Touch& touch) {
  View::touchesEnded(touch);
  closeNames();
}
