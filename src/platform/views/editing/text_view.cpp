#include "platform/views/editing/text_view.h"

#include "platform/views/touches/long_press_gesture_recognizer.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"

#include <QKeyEvent>

TextView::TextView() : TextView(QRectF()) {}

TextView::TextView(const QRectF& frame)
    : ScrollView(frame),
      editing_(*this, editor_, [this] { return textOrigin(); }),
      placeholderColor_(palette::placeholder()),
      hold_(std::make_shared<PanGestureRecognizer>()) {
  editor_.setFont(Font::system(17));
  editor_.setWidth(lineWidth());
  editor_.mayChange = [this](TextRange range, const QString& text) {
    return ask(textDelegate, &TextViewDelegate::shouldChangeText, true, *this, range, text);
  };
  editor_.textChanged = [this] {
    const auto kept = ref(this);
    textDidChange();
    ask(textDelegate, &TextViewDelegate::didChange, *this);
  };
  editor_.selectionChanged = [this] { ask(textDelegate, &TextViewDelegate::didChangeSelection, *this); };
  editor_.lookChanged = [this] {
    fitContent();
    if (isEditing_) scrollCaretToVisible();
    editing_.placeCaret();
    if (lookDidChange) lookDidChange();
  };
  // A drag selects where the text is being edited; the wheel scrolls then. Elsewhere a drag scrolls.
  hold_->cancelsTouchesInView = false;
  hold_->setEnabled(false);
  addGestureRecognizer(hold_);
  const auto press = std::make_shared<LongPressGestureRecognizer>();
  press->takesLeftButton = false;
  press->addAction([this](GestureRecognizer& recognizer) {
    if (recognizer.state() != GestureRecognizer::kBegan) return;
    if (becomeFirstResponder()) editing_.showMenu(recognizer.location());
  });
  addGestureRecognizer(press);
}

void TextView::replaceText(TextRange range, const QString& replacement) {
  editing_.replace(range, replacement);
  textDidChange();
}

void TextView::shorten(int length) {
  editor_.shorten(length);
  textDidChange();
}

void TextView::setText(const QString& text) {
  editing_.setText(text);
  links_.clear();
  fitContent();
  setNeedsDisplay();
  textDidChange();
}

void TextView::setFont(const Font& font) {
  editor_.setFont(font);
  fitContent();
}

void TextView::setPlaceholder(const QString& placeholder, const QColor& color) {
  placeholder_ = placeholder;
  if (color.isValid()) placeholderColor_ = color;
  setNeedsDisplay();
}

void TextView::setTextInsets(const QMarginsF& insets) {
  insets_ = insets;
  editor_.setWidth(lineWidth());
  fitContent();
}

void TextView::setEditable(bool editable) {
  if (!editable && isEditing_) resignFirstResponder();
  isEditable_ = editable;
  editing_.setEditable(editable);
}

void TextView::setLinks(std::vector<LabelLink> links) {
  links_ = std::move(links);
  editor_.setStyling([this](AttributedText& text) {
    for (const LabelLink& link : links_) {
      text.style(link.range, [](TextAttributes& attributes) { attributes.color = palette::tint(); });
    }
  });
  setNeedsDisplay();
}

double TextView::lineWidth() const {
  return std::max(1.0, width() - insets_.left() - insets_.right() - 2 * kLinePadding);
}

QSizeF TextView::usedSize(const QString& text) const {
  return TextLayout::measure(text, editor_.font(), {lineWidth(), TextLayout::kUnlimited});
}

QRectF TextView::caretRect(int position) const {
  return editor_.layout().caretRect({position}).translated(textOrigin());
}

QSizeF TextView::sizeThatFits(const QSizeF& size) const {
  const double width = size.width() - insets_.left() - insets_.right() - 2 * kLinePadding;
  const QSizeF used =
      TextLayout::measure(text(), editor_.font(), {std::max(1.0, width), TextLayout::kUnlimited});
  return {size.width(), std::ceil(used.height() + insets_.top() + insets_.bottom())};
}

void TextView::fitContent() {
  const double height = editor_.layout().size().height() + insets_.top() + insets_.bottom();
  const bool hasChanged = height != contentSize().height();
  setContentSize({width(), height});
  setNeedsDisplay();
  if (hasChanged) ask(textDelegate, &TextViewDelegate::didChangeHeight, *this);
}

void TextView::sizeDidChange(const QSizeF& old) {
  ScrollView::sizeDidChange(old);
  editor_.setWidth(lineWidth());
  fitContent();
  editing_.placeCaret();
}

void TextView::scrollCaretToVisible() {
  if (height() > 0) scrollRectToVisible(editing_.caretRect(), false);
}

void TextView::draw(QPainter& painter) {
  if (!text().isEmpty() || editor_.isComposing()) {
    editor_.draw(painter, textOrigin(), isEditing_);
  } else if (!placeholder_.isEmpty()) {
    TextLayout(AttributedText(placeholder_, editor_.font()), {.lineBreak = LineBreak::kTruncateTail},
               {lineWidth(), height() - insets_.top()})
        .draw(painter, textOrigin(), placeholderColor_);
  }
}

bool TextView::becomeFirstResponder() {
  if (isFirstResponder()) return true;
  if (!canBecomeFirstResponder()) return false;
  if (isEditable_ && !ask(textDelegate, &TextViewDelegate::shouldBeginEditing, true, *this)) return false;
  if (!ScrollView::becomeFirstResponder()) return false;
  isEditing_ = true;
  hold_->setEnabled(true);
  editing_.begin();
  if (isEditable_) ask(textDelegate, &TextViewDelegate::didBeginEditing, *this);
  return true;
}

bool TextView::resignFirstResponder() {
  if (!isFirstResponder()) return true;
  if (isEditable_ && !ask(textDelegate, &TextViewDelegate::shouldEndEditing, true, *this)) return false;
  if (!ScrollView::resignFirstResponder()) return false;
  endEditing();
  return true;
}

void TextView::endEditing() {
  if (!isEditing_) return;
  const auto kept = ref(this);
  isEditing_ = false;
  hold_->setEnabled(false);
  editing_.end();
  if (isEditable_) ask(textDelegate, &TextViewDelegate::didEndEditing, *this);
}

void TextView::didMoveToWindow() {
  ScrollView::didMoveToWindow();
  // A view that left the screen although it would have refused.
  if (isEditing_ && !isFirstResponder()) endEditing();
}

bool TextView::keyPressed(const QKeyEvent& event) {
  return (isEditing_ && editing_.keyPressed(event)) || ScrollView::keyPressed(event);
}

const LabelLink* TextView::linkAt(const QPointF& point) const {
  const int character = links_.empty() ? -1 : editor_.layout().characterAt(point - textOrigin());
  for (const LabelLink& link : links_) {
    if (character >= 0 && link.range.contains(character)) return &link;
  }
  return nullptr;
}

std::vector<QRectF> TextView::pressPlaces() const {
  if (isEditable_) return {bounds()};
  std::vector<QRectF> places;
  for (const LabelLink& link : links_) {
    const auto rects = editor_.layout().rects(link.range);
    if (!rects.empty()) places.push_back(rects.front().translated(textOrigin()));
  }
  return places;
}

void TextView::touchesBegan(Touch& touch) {
  if (const LabelLink* link = linkAt(touch.location(this)); link && !isEditable_) pressedLink_ = *link;
  isSelecting_ = isEditing_ && !pressedLink_;
  if (isSelecting_) editing_.touchesBegan(touch);
}

void TextView::touchesMoved(Touch& touch) {
  if (!isSelecting_) return;
  editing_.touchesMoved(touch);
}

void TextView::touchesEnded(Touch& touch) {
  const auto kept = ref(this);
  editing_.touchesEnded();
  if (const auto link = std::exchange(pressedLink_, std::nullopt)) {
    const LabelLink* under = linkAt(touch.location(this));
    if (under && *under == *link) ask(textDelegate, &TextViewDelegate::didSelectLink, *this, *link);
  } else if (!isSelecting_ && pointInside(touch.location(this)) && becomeFirstResponder()) {
    editing_.touchesBegan(touch);
  }
  isSelecting_ = false;
  ScrollView::touchesEnded(touch);
}

void TextView::touchesCancelled(Touch& touch) {
  ScrollView::touchesCancelled(touch);
  editing_.touchesEnded();
  isSelecting_ = false;
  pressedLink_.reset();
}

bool TextView::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  if (&recognizer == panGestureRecognizer().get() && isEditing_) return false;
  return ScrollView::gestureRecognizerShouldBegin(recognizer);
}
