#include "platform/views/bars/search_bar.h"

#include "platform/base/main_queue.h"
#include "platform/views/controllers/search_controller.h"
#include "platform/views/controls/button.h"
#include "platform/views/motion/animation.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"

namespace {

constexpr double kFieldMargin = 8;
constexpr double kFieldHeight = 30;

Image glass() {
  return Image({28, 20}, [](QPainter& painter, const QRectF& target) {
    painter.setPen(QPen(rgb(150, 155, 162), 1.4, Qt::SolidLine, Qt::RoundCap));
    painter.setBrush(Qt::NoBrush);
    const QPointF middle = target.topLeft() + QPointF(15, 9);
    painter.drawEllipse(middle, 4.7, 4.7);
    painter.drawLine(middle + QPointF(3.5, 3.5), middle + QPointF(7.2, 7.2));
  });
}

}  // namespace

SearchBar::SearchBar() : SearchBar(QRectF(0, 0, 320, kHeight)) {}

SearchBar::SearchBar(const QRectF& frame)
    : View(frame),
      field_(std::make_shared<TextField>()),
      cancel_(std::make_shared<Button>(Button::Kind::kSystem)) {
  setBackgroundColor(palette::fieldBackground());
  field_->setFont(Font::system(14));
  field_->setBackgroundImage(Image::solid(Qt::white, {20, 20}, 5));
  field_->setLeftView(std::make_shared<ImageView>(glass()));
  field_->setClearButton(TextField::Show::kAlways);
  field_->setPlaceholder(QStringLiteral("搜索"));
  addSubview(field_);
  cancel_->setFont(Font::system(16));
  cancel_->setTitle(QStringLiteral("取消"));
  cancel_->setAlpha(0);
  addSubview(cancel_);

  cancel_->addAction(ControlEvent::kTouchUpInside, [this](Control&) {
    const auto search = searchController_.lock();
    ask(delegate, &SearchBarDelegate::cancelPressed, *this);
    if (search) search->setActive(false);
  });
  field_->addAction(ControlEvent::kEditingChanged, [this](Control&) {
    ask(delegate, &SearchBarDelegate::textDidChange, *this, text());
    tellController();
  });
  field_->lookDidChange = [this] {
    // Afterwards, since a composition that ends is followed by its text.
    if (searchController_.expired()) return;
    runOnMain([search = searchController_] {
      if (const auto living = search.lock()) living->followText();
    });
  };
  // Whoever turns to the hits finds them as they are: only what has been searched for is written.
  field_->setFinishedComposition([this] {
    if (searchController_.expired()) return field_->composition();
    return isWrittenAnew() ? searchedText() : QString();
  });
  answers_->shouldBeginEditing = [this](TextField&) {
    if (!ask(delegate, &SearchBarDelegate::shouldBeginEditing, true, *this)) return false;
    if (const auto search = searchController_.lock(); search && !search->beginsWhenTyped)
      search->setActive(true);
    return true;
  };
  answers_->didBeginEditing = [this](TextField&) {
    ask(delegate, &SearchBarDelegate::didBeginEditing, *this);
  };
  answers_->shouldEndEditing = [this](TextField&) {
    return ask(delegate, &SearchBarDelegate::shouldEndEditing, true, *this);
  };
  answers_->didEndEditing = [this](TextField&) { ask(delegate, &SearchBarDelegate::didEndEditing, *this); };
  answers_->shouldChangeCharacters = [this](TextField&, TextRange range, const QString& text) {
    return ask(delegate, &SearchBarDelegate::shouldChangeText, true, *this, range, text);
  };
  answers_->shouldReturn = [this](TextField&) {
    const auto search = searchController_.lock();
    if (!search || !search->passReturn()) ask(delegate, &SearchBarDelegate::searchPressed, *this);
    return true;
  };
  field_->delegate = answers_;
}

void SearchBar::setText(const QString& text) {
  field_->setText(text);
  tellController();
}

bool SearchBar::isWrittenAnew() const {
  return field_->isComposing() && field_->selection().length == text().size();
}

QString SearchBar::searchedText() const {
  // Input methods set the syllables apart.
  return isWrittenAnew() ? QString(field_->composition()).remove(' ').remove('\'') : text();
}

bool SearchBar::beginsSearch() const {
  const auto search = searchController_.lock();
  return search && !search->isActive() && !search->beginsWhenTyped;
}

void SearchBar::tellController() {
  if (const auto search = searchController_.lock()) search->followText();
}

void SearchBar::setShowsCancelButton(bool shows, bool animated) {
  if (shows == showsCancel_) return;
  showsCancel_ = shows;
  cancel_->setTitleColor(palette::tint());  // a bar on a tab outlives a change of skin
  animate({.duration = animated ? 0.25 : 0}, [this, shows] {
    cancel_->setAlpha(shows ? 1 : 0);
    setNeedsLayout();
    layoutIfNeeded();
  });
}

void SearchBar::layoutSubviews() {
  View::layoutSubviews();
  const double cancelWidth = cancel_->sizeThatFits({}).width() + 2 * kFieldMargin;
  const double right = width() - (showsCancel_ ? cancelWidth : kFieldMargin);
  const double top = (height() - kFieldHeight) / 2;
  field_->setFrame({kFieldMargin, top, std::max(0.0, right - kFieldMargin), kFieldHeight});
  cancel_->setFrame({right, 0, cancelWidth, height()});
}
