#include "platform/views/editing/text_field.h"

#include "platform/views/controls/button.h"
#include "platform/views/touches/drag_hold.h"
#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

#include <QKeyEvent>

namespace {

constexpr double kClearSide = 19;

Image clearImage(double strength) {
  return Image({kClearSide, kClearSide}, [strength](QPainter& painter, const QRectF& target) {
    const QPointF middle = target.center();
    painter.setPen(Qt::NoPen);
    painter.setBrush(faded(rgb(160, 165, 172), strength));
    painter.drawEllipse(middle, 7.5, 7.5);
    painter.setPen(QPen(Qt::white, 1.3, Qt::SolidLine, Qt::RoundCap));
    constexpr double kArm = 2.6;
    painter.drawLine(middle - QPointF(kArm, kArm), middle + QPointF(kArm, kArm));
    painter.drawLine(middle - QPointF(kArm, -kArm), middle + QPointF(kArm, -kArm));
  });
}

}  // namespace

TextField::TextField() : TextField(QRectF()) {}

TextField::TextField(const QRectF& frame)
    : Control(frame),
      editing_(*this, editor_, [this] { return textOrigin(); }),
      textColor_(Qt::black),
      hold_(std::make_shared<DragHold>(Qt::Horizontal)) {
  setClipsToBounds(true);
  editor_.setMultiline(false);
  editor_.setFont(Font::system(17));
  editor_.mayChange = [this](TextRange range, const QString& text) {
    return ask(delegate, &TextFieldDelegate::shouldChangeCharacters, true, *this, range, text);
  };
  editor_.textChanged = [this] { sendActions(ControlEvent::kEditingChanged); };
  editor_.lookChanged = [this] {
    setNeedsLayout();
    setNeedsDisplay();
    reveal();
    editing_.placeCaret();
    if (lookDidChange) lookDidChange();
  };
  editing_.returnPressed = [this] {
    const auto kept = ref(this);
    if (!ask(delegate, &TextFieldDelegate::shouldReturn, true, *this)) return;
    sendActions(ControlEvent::kEditingDidEndOnExit);
  };
  // A drag along the text selects, also the one that brings the caret.
  hold_->addAction([this](GestureRecognizer& drag) {
    if (drag.state() != GestureRecognizer::kBegan || isEditing_) return;
    const QPointF start = drag.location() - hold_->translation();
    isSelecting_ = becomeFirstResponder();
    if (isSelecting_) editing_.selectFrom(start);
  });
  addGestureRecognizer(hold_);
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->takesLeftButton = false;
  press->addAction([this](GestureRecognizer& recognizer) {
    if (recognizer.state() != GestureRecognizer::kBegan || !isEnabled()) return;
    if (becomeFirstResponder()) editing_.showMenu(recognizer.location());
  });
  addGestureRecognizer(press);
}

TextField::~TextField() = default;

void TextField::setText(const QString& text) {
  if (text == editor_.text() && !editor_.isComposing()) return;
  editing_.setText(text);
  setNeedsLayout();
  setNeedsDisplay();
  reveal();
}

void TextField::setPlaceholder(const QString& placeholder) {
  placeholder_ = placeholder;
  placeholderLayout_.reset();
  setNeedsDisplay();
}

void TextField::setFont(const Font& font) {
  editor_.setFont(font);
  placeholderLayout_.reset();
  setNeedsDisplay();
}

void TextField::setTextColor(const QColor& color) {
  textColor_ = color;
  stateDidChange();
}

void TextField::setSecure(bool secure) {
  editor_.setSecure(secure);
  setNeedsDisplay();
}

void TextField::setBorder(Border border) {
  border_ = border;
  setNeedsDisplay();
}

void TextField::setBackgroundImage(const Image& image) {
  background_ = image;
  setNeedsDisplay();
}

void TextField::setTextInsets(const QMarginsF& insets) {
  insets_ = insets;
  setNeedsLayout();
  setNeedsDisplay();
}

void TextField::setClearButton(Show show) {
  if (!clear_.view) {
    const auto button = std::make_shared<Button>();
    button->setImage(clearImage(1));
    button->setImage(clearImage(1.6 / 2), kHighlighted);
    button->addAction(ControlEvent::kTouchUpInside, [this](Control&) { clear(); });
    clear_.view = button;
    addSubview(button);
  }
  clear_.show = show;
  setNeedsLayout();
}

void TextField::setLeftView(const std::shared_ptr<View>& view, Show show) {
  if (left_.view) left_.view->removeFromSuperview();
  left_ = {view, show};
  if (view) addSubview(view);
  setNeedsLayout();
}

void TextField::setRightView(const std::shared_ptr<View>& view, Show show) {
  if (right_.view) right_.view->removeFromSuperview();
  right_ = {view, show};
  if (view) addSubview(view);
  setNeedsLayout();
}

void TextField::clear() {
  if (!ask(delegate, &TextFieldDelegate::shouldClear, true, *this)) return;
  selectAll();
  editor_.erase(TextEditor::Unit::kCharacter, false);
}

bool TextField::isShown(Show show) const {
  switch (show) {
    case Show::kNever:
      return false;
    case Show::kWhileEditing:
      return isEditing_;
    case Show::kUnlessEditing:
      return !isEditing_;
    case Show::kAlways:
      return true;
  }
  return false;
}

QRectF TextField::textRect(const QRectF& bounds) const {
  const double padding = border_ == Border::kNone ? 0 : 7;
  const QRectF area = bounds.marginsRemoved(insets_);
  QRectF rect = area.adjusted(padding, 0, -padding, 0);
  if (left_.view && isShown(left_.show))
    rect.setLeft(area.left() + left_.view->width() + std::min(padding, 4.0));
  if (right_.view && isShown(right_.show)) {
    rect.setRight(area.right() - right_.view->width() - std::min(padding, 4.0));
  } else if (clear_.view && isShown(clear_.show)) {
    rect.setRight(area.right() - kClearSide - 8);
  }
  return rect;
}

QPointF TextField::textOrigin() const {
  const QRectF rect = textRect(bounds());
  return {rect.left() - scroll_, rect.center().y() - editor_.font().lineHeight() / 2};
}

void TextField::reveal() {
  const double room = textRect(bounds()).width();
  if (room <= 0) return;
  editor_.setWidth(room);
  // The layout puts a text that is aligned to the right or middle in its room; one that is longer scrolls.
  const double length = editor_.layout().size().width() + 2;
  const double caret = editor_.caretRect().x();
  if (length <= room || !isEditing_) {
    scroll_ = 0;
    return;
  }
  scroll_ = std::clamp(scroll_, caret + 2 - room, std::max(caret + 2 - room, caret));
  scroll_ = std::clamp(scroll_, 0.0, length - room);
}

QSizeF TextField::sizeThatFits(const QSizeF& size) const {
  const double height = std::max(editor_.font().lineHeight() + (border_ == Border::kNone ? 2 : 10), 22.0);
  return {size.width(), std::ceil(height)};
}

void TextField::layoutSubviews() {
  Control::layoutSubviews();
  placeholderLayout_.reset();
  const QRectF area = bounds().marginsRemoved(insets_);
  const auto place = [&](const Side& side, double x, bool isWanted) {
    if (!side.view) return;
    side.view->setHidden(!isWanted);
    side.view->setFrame(
        {x, area.center().y() - side.view->height() / 2, side.view->width(), side.view->height()});
  };
  place(left_, area.left(), isShown(left_.show));
  if (right_.view) place(right_, area.right() - right_.view->width(), isShown(right_.show));
  if (clear_.view) {
    const bool isRightTaken = right_.view && isShown(right_.show);
    clear_.view->setHidden(!isShown(clear_.show) || text().isEmpty() || isRightTaken);
    clear_.view->setFrame({area.right() - kClearSide - 8, area.top(), kClearSide + 8, area.height()});
  }
  reveal();
  editing_.placeCaret();
}

void TextField::stateDidChange() {
  Control::stateDidChange();
  editor_.setColor(isEnabled() ? textColor_ : palette::disabledText());
}

void TextField::draw(QPainter& painter) {
  const QRectF area = bounds();
  if (!background_.isNull()) {
    background_.draw(painter, area);
  } else if (border_ != Border::kNone) {
    const double radius = border_ == Border::kRounded ? 5 : 0;
    painter.setPen(QPen(palette::hairline(), 0.5));
    painter.setBrush(Qt::white);
    painter.drawRoundedRect(area.adjusted(0.25, 0.25, -0.25, -0.25), radius, radius);
  }
  const QRectF room = textRect(area);
  painter.save();
  painter.setClipRect(room.adjusted(-1, 0, 1, 0), Qt::IntersectClip);
  const double length = editor_.layout().size().width();
  if (!isEditing_ && !editor_.isSecure() && length > room.width()) {
    // What doesn't fit is told by dots; while it is edited it scrolls.
    const TextLayout cut(AttributedText(text(), editor_.font()), {.lineBreak = LineBreak::kTruncateTail},
                         QSizeF(room.width(), TextLayout::kUnlimited), 1);
    cut.draw(painter, textOrigin(), isEnabled() ? textColor_ : palette::disabledText());
  } else if (!text().isEmpty() || editor_.isComposing()) {
    editor_.draw(painter, textOrigin(), isEditing_);
  } else if (!placeholder_.isEmpty()) {
    if (!placeholderLayout_) {
      placeholderLayout_ = std::make_unique<TextLayout>(AttributedText(placeholder_, editor_.font()),
                                                        ParagraphStyle{.lineBreak = LineBreak::kTruncateTail},
                                                        QSizeF(room.width(), TextLayout::kUnlimited), 1);
    }
    placeholderLayout_->draw(painter, textOrigin() + QPointF(scroll_, 0), palette::placeholder());
  }
  painter.restore();
}

bool TextField::becomeFirstResponder() {
  if (isFirstResponder()) return true;
  if (!canBecomeFirstResponder()) return false;
  if (!ask(delegate, &TextFieldDelegate::shouldBeginEditing, true, *this)) return false;
  if (!Control::becomeFirstResponder()) return false;
  isEditing_ = true;
  editing_.begin();
  setNeedsLayout();
  ask(delegate, &TextFieldDelegate::didBeginEditing, *this);
  sendActions(ControlEvent::kEditingDidBegin);
  return true;
}

bool TextField::resignFirstResponder() {
  if (!isFirstResponder()) return true;
  if (!ask(delegate, &TextFieldDelegate::shouldEndEditing, true, *this)) return false;
  if (!Control::resignFirstResponder()) return false;
  endEditing();
  return true;
}

void TextField::endEditing() {
  if (!isEditing_) return;
  const auto kept = ref(this);
  isEditing_ = false;
  editing_.end();
  reveal();
  setNeedsLayout();
  ask(delegate, &TextFieldDelegate::didEndEditing, *this);
  sendActions(ControlEvent::kEditingDidEnd);
}

void TextField::didMoveToWindow() {
  // A field that left the screen although it would have refused.
  if (isEditing_ && !isFirstResponder()) endEditing();
}

bool TextField::keyPressed(const QKeyEvent& event) {
  return (isEditing_ && editing_.keyPressed(event)) || Control::keyPressed(event);
}

void TextField::touchesBegan(Touch& touch) {
  Control::touchesBegan(touch);
  isSelecting_ = isEditing_;
  if (!isSelecting_) return;
  // In a list, a quick drag has already begun.
  hold_->state() == GestureRecognizer::kPossible ? editing_.touchesBegan(touch)
                                                 : editing_.touchesMoved(touch);
}

void TextField::touchesMoved(Touch& touch) {
  Control::touchesMoved(touch);
  if (isSelecting_) editing_.touchesMoved(touch);
}

void TextField::touchesEnded(Touch& touch) {
  const bool isTap = isTracking() && isTouchInside();
  Control::touchesEnded(touch);
  editing_.touchesEnded();
  if (!isSelecting_ && isTap && becomeFirstResponder()) editing_.touchesBegan(touch);
}

void TextField::touchesCancelled(Touch& touch) {
  Control::touchesCancelled(touch);
  editing_.touchesEnded();
  isSelecting_ = false;
}

// Without a text, a drag is meant for what is around.
bool TextField::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  if (&recognizer == hold_.get() && !isEditing_) return isEnabled() && !text().isEmpty();
  return Control::gestureRecognizerShouldBegin(recognizer);
}
