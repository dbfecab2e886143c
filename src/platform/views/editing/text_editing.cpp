#include "platform/views/editing/text_editing.h"

#include "platform/base/notification_center.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/editing/clipboard.h"
#include "platform/views/editing/edit_menu.h"
#include "platform/views/motion/sight.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/screen.h"

#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>

namespace {

constexpr double kBlink = 0.53;
constexpr double kDragStep = 0.1;
constexpr int kContext = 400;  // characters on each side of the caret that the input method sees

bool isWritten(const QString& text) {
  if (text.isEmpty()) return false;
  // The code point counts: half an emoji isn't printable. Persian keyboards have a sign that parts letters.
  const char32_t first = text.toUcs4().constFirst();
  return QChar::isPrint(first) || QChar::category(first) == QChar::Other_Format || first == U'\t';
}

// What can be seen of a view that something around it may scroll.
QRectF shownPart(const View& view) {
  QRectF shown = view.bounds();
  for (const View* around = view.superview(); around; around = around->superview()) {
    if (around->clipsToBounds()) shown &= around->convert(around->bounds(), &view);
  }
  return shown;
}

TextRange paragraphAt(int position, const QString& text) {
  const auto start = QStringView(text).left(position).lastIndexOf(u'\n') + 1;
  const auto end = text.indexOf(u'\n', position);
  return {static_cast<int>(start), static_cast<int>((end < 0 ? text.size() : end) - start)};
}

}  // namespace

TextEditing::TextEditing(View& owner, TextEditor& editor, std::function<QPointF()> origin)
    : owner_(owner), editor_(editor), origin_(std::move(origin)), caret_(std::make_shared<View>()) {
  caret_->setUserInteractionEnabled(false);
  caret_->setHidden(true);
}

void TextEditing::begin() {
  isActive_ = true;
  caret_->setBackgroundColor(palette::tint());
  if (!caret_->superview()) owner_.addSubview(caret_);
  placeCaret();
  owner_.setNeedsDisplay();
}

void TextEditing::end() {
  isActive_ = false;
  editor_.endComposition();
  blinking_.stop();
  goingOn_.stop();
  caret_->setHidden(true);
  owner_.setNeedsDisplay();
}

void TextEditing::setText(const QString& text) {
  const bool wasComposing = editor_.isComposing();
  editor_.setText(text);
  if (wasComposing) forgetComposition();
}

void TextEditing::replace(TextRange range, const QString& replacement) {
  const bool wasComposing = editor_.isComposing();
  editor_.replace(range, replacement);
  if (wasComposing) forgetComposition();
}

// Some input methods commit at a reset what they are to forget.
void TextEditing::forgetComposition() {
  if (!isActive_ || isInInputMethod_) return;
  isForgetting_ = true;
  QGuiApplication::inputMethod()->reset();
  isForgetting_ = false;
}

// Not every input method commits when it is asked to, so the text is taken as it stands here.
void TextEditing::finishComposition() {
  if (!editor_.isComposing()) return;
  QInputMethodEvent event;
  event.setCommitString(finishedComposition ? finishedComposition() : editor_.composition());
  forgetComposition();
  inputMethodEvent(event);
}

QRectF TextEditing::caretRect() const {
  const QRectF rect = editor_.caretRect().translated(origin_());
  return {rect.left() - 1, rect.top() + 1, 2, rect.height() - 2};
}

void TextEditing::placeCaret() {
  if (!isActive_) return;
  caret_->setFrame(caretRect());
  blink();
  if (!isInInputMethod_) TextInput::changed();
}

// Visible after every change, then on and off.
void TextEditing::blink() {
  const bool isShown = isEditable_ && (editor_.selection().isEmpty() || editor_.isComposing());
  caret_->setHidden(!isShown);
  blinking_.stop();
  if (!isShown) return;
  const auto turn = [this] {
    const Screen* const screen = Screen::current();
    const bool isInFront = !screen || screen->isActiveWindow();  // elsewhere the keys go to another window
    caret_->setHidden(!isInFront || !caret_->isHidden());
  };
  blinking_ = Timer::repeating(kBlink, turn, sight::queue());
}

bool TextEditing::keyPressed(const QKeyEvent& event) {
  const std::pair<bool, QString> commands[] = {
      {event.matches(QKeySequence::Copy), EditMenu::kCopy},
      {event.matches(QKeySequence::Cut), EditMenu::kCut},
      {clipboard::isPasteKey(event), EditMenu::kPaste},
      {event.matches(QKeySequence::SelectAll), EditMenu::kSelectAll}};
  for (const auto& [isPressed, action] : commands) {
    if (!isPressed) continue;
    if (canPerform(action)) perform(action);
    return true;
  }
  if (moveOrErase(event)) return true;
  if (!isEditable_) return false;
  if (event.matches(QKeySequence::Undo)) {
    if (editor_.undo()) postNotification(kTextDidUndo);
    return true;
  }
  // Office programs and browsers take this one, too; Qt knows it only on other systems.
  const bool isOtherRedo = event.key() == Qt::Key_Y && event.modifiers() == Qt::ControlModifier;
  if (event.matches(QKeySequence::Redo) || isOtherRedo) {
    if (editor_.redo()) postNotification(kTextDidRedo);
    return true;
  }
  if (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) {
    if (returnPressed) {
      returnPressed();
      return true;
    }
    if (key_buttons::press(event)) return true;
    isReturnPressed_ = (event.modifiers() & ~Qt::KeypadModifier) == Qt::NoModifier;
    editor_.insert(QStringLiteral("\n"));
    isReturnPressed_ = false;
    return true;
  }
  if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) return false;
  if (event.key() == Qt::Key_Tab || !isWritten(event.text())) return false;
  editor_.insert(event.text());
  return true;
}

bool TextEditing::moveOrErase(const QKeyEvent& event) {
  using Unit = TextEditor::Unit;
  struct Move {
    QKeySequence::StandardKey plain, selecting;
    Unit unit;
    bool forward;
  };
  static const Move moves[] = {
      {QKeySequence::MoveToPreviousChar, QKeySequence::SelectPreviousChar, Unit::kCharacter, false},
      {QKeySequence::MoveToNextChar, QKeySequence::SelectNextChar, Unit::kCharacter, true},
      {QKeySequence::MoveToPreviousWord, QKeySequence::SelectPreviousWord, Unit::kWord, false},
      {QKeySequence::MoveToNextWord, QKeySequence::SelectNextWord, Unit::kWord, true},
      {QKeySequence::MoveToStartOfLine, QKeySequence::SelectStartOfLine, Unit::kLine, false},
      {QKeySequence::MoveToEndOfLine, QKeySequence::SelectEndOfLine, Unit::kLine, true},
      {QKeySequence::MoveToStartOfDocument, QKeySequence::SelectStartOfDocument, Unit::kText, false},
      {QKeySequence::MoveToEndOfDocument, QKeySequence::SelectEndOfDocument, Unit::kText, true},
  };
  for (const Move& move : moves) {
    const bool isSelecting = event.matches(move.selecting);
    if (!isSelecting && !event.matches(move.plain)) continue;
    const bool isSideways = event.key() == Qt::Key_Left || event.key() == Qt::Key_Right;
    const bool isReversed = isSideways && !editor_.isSecure() && editor_.text().isRightToLeft();
    editor_.move(move.unit, move.forward != isReversed, isSelecting);
    return true;
  }
  if (!returnPressed && (event.key() == Qt::Key_Up || event.key() == Qt::Key_Down)) {
    editor_.moveLine(event.key() == Qt::Key_Up ? -1 : 1, event.modifiers() & Qt::ShiftModifier);
    return true;
  }
  if (!isEditable_) return false;
  const std::tuple<QKeySequence::StandardKey, Unit, bool> erasures[] = {
      {QKeySequence::DeleteStartOfWord, Unit::kWord, false},
      {QKeySequence::DeleteEndOfWord, Unit::kWord, true},
      {QKeySequence::DeleteEndOfLine, Unit::kLine, true},
      {QKeySequence::Delete, Unit::kCharacter, true},
  };
  for (const auto& [key, unit, forward] : erasures) {
    if (!event.matches(key)) continue;
    editor_.erase(unit, forward);
    return true;
  }
  if (event.key() != Qt::Key_Backspace) return false;
  editor_.erase(Unit::kCharacter, false);
  return true;
}

void TextEditing::touchesBegan(Touch& touch) {
  const QPointF point = touch.location(&owner_) - origin_();
  const TextLayout::Gap gap = editor_.gapAt(point);
  wordStart_ = -1;
  if (touch.tapCount() == 2) {
    editor_.selectWordAt(editor_.characterAt(point));
    wordStart_ = editor_.selection().location;
    wordEnd_ = editor_.selection().end();
  } else if (touch.tapCount() >= 3) {
    editor_.setSelection(paragraphAt(gap.position, editor_.text()));
  } else {
    editor_.moveTo(gap, QGuiApplication::keyboardModifiers() & Qt::ShiftModifier);
  }
}

void TextEditing::touchesMoved(Touch& touch) {
  if (touch.tapCount() >= 3) return;
  const QPointF point = touch.location(&owner_);
  const QRectF room = shownPart(owner_);
  const bool isBeyond = returnPressed ? point.x() < room.left() || point.x() > room.right()
                                      : point.y() < room.top() || point.y() > room.bottom();
  selectTo(point);
  goingOn_.stop();
  if (!isBeyond) return;
  // Each time, only as much of the text comes into view as the pointer has passed.
  goingOn_ = Timer::repeating(kDragStep,
                              [this, onScreen = touch.location()] { selectTo(owner_.fromScreen(onScreen)); });
}

void TextEditing::touchesEnded() { goingOn_.stop(); }

void TextEditing::selectFrom(const QPointF& point) {
  wordStart_ = -1;
  editor_.moveTo(editor_.gapAt(point - origin_()), false);
}

void TextEditing::selectTo(const QPointF& point) {
  const TextLayout::Gap gap = editor_.gapAt(point - origin_());
  if (wordStart_ < 0) return editor_.moveTo(gap, true);
  // The word stays selected, and the caret is where the pointer leads.
  const bool isBefore = gap.position < wordStart_;
  editor_.select(isBefore ? wordEnd_ : wordStart_,
                 isBefore || gap.position > wordEnd_ ? gap : TextLayout::Gap{wordEnd_});
}

void TextEditing::showMenu(const QPointF& point) {
  const TextLayout::Gap gap = editor_.gapAt(point - origin_());
  pressedCharacter_ = editor_.characterAt(point - origin_());
  const TextRange selected = editor_.selection();
  if (gap.position < selected.location || gap.position > selected.end()) editor_.moveTo(gap, false);
  showMenu();
}

void TextEditing::showMenu() {
  const TextRange selected = editor_.selection();
  QRectF target = caretRect();
  for (const QRectF& rect : editor_.layout().rects(selected)) {
    target = target.isEmpty() || selected.isEmpty() ? rect : target.united(rect.translated(origin_()));
  }
  EditMenu::shared().setTarget(
      (target & owner_.bounds()).isEmpty() ? owner_.bounds() : target & owner_.bounds(), owner_);
  EditMenu::shared().show();
}

bool TextEditing::canPerform(const QString& action) const {
  const TextRange selected = editor_.selection();
  const bool isAllSelected = selected.length == editor_.text().size();
  if (action == EditMenu::kCopy) return !selected.isEmpty() && !editor_.isSecure();
  if (action == EditMenu::kCut) return !selected.isEmpty() && !editor_.isSecure() && isEditable_;
  if (action == EditMenu::kPaste) return isEditable_ && clipboard::hasText();
  if (action == EditMenu::kSelect) return selected.isEmpty() && !editor_.text().isEmpty();
  return action == EditMenu::kSelectAll && !isAllSelected;
}

void TextEditing::perform(const QString& action) {
  const TextRange selected = editor_.selection();
  if (action == EditMenu::kCopy || action == EditMenu::kCut) {
    clipboard::setText(editor_.text().mid(selected.location, selected.length));
    if (action == EditMenu::kCut) editor_.erase(TextEditor::Unit::kCharacter, false);
  } else if (action == EditMenu::kPaste) {
    editor_.paste(clipboard::text());
  } else if (action == EditMenu::kSelect) {
    editor_.selectWordAt(pressedCharacter_);
    showMenu();
  } else if (action == EditMenu::kSelectAll) {
    editor_.setSelection({0, static_cast<int>(editor_.text().size())});
  }
}

void TextEditing::inputMethodEvent(QInputMethodEvent& event) {
  if (!isEditable_ || isForgetting_) return;
  isInInputMethod_ = true;
  editor_.handle(event);
  isInInputMethod_ = false;
  TextInput::changed(Qt::ImCursorRectangle | Qt::ImSurroundingText | Qt::ImCursorPosition);
}

QVariant TextEditing::inputMethodQuery(Qt::InputMethodQuery query) const {
  const QString& text = editor_.text();
  const int caret = editor_.caret();
  const int from = std::max(0, caret - kContext);
  const TextRange selected = editor_.selection();
  switch (query) {
    case Qt::ImEnabled:
      return isEditable_;
    case Qt::ImCursorRectangle:
    case Qt::ImAnchorRectangle: {
      // Candidates stand below this, and must not cover what is being composed in the next line.
      QRectF area = caretRect();
      const double end = std::min(origin_().y() + editor_.layout().size().height(), owner_.bounds().bottom());
      if (editor_.isComposing() && end > area.bottom()) area.setBottom(end);
      return area;
    }
    case Qt::ImFont:
      return editor_.font().qfont();
    case Qt::ImHints:
      return static_cast<int>(
          hints_ | (editor_.isSecure() ? Qt::ImhHiddenText | Qt::ImhSensitiveData | Qt::ImhNoPredictiveText
                                       : Qt::ImhNone));
    case Qt::ImSurroundingText:
      return editor_.isSecure() ? QString() : text.mid(from, caret + kContext - from);
    case Qt::ImCursorPosition:
      return editor_.isSecure() ? 0 : caret - from;
    case Qt::ImAnchorPosition: {
      const int anchor = caret == selected.end() ? selected.location : selected.end();
      return editor_.isSecure() ? 0 : std::clamp(anchor - from, 0, kContext * 2);
    }
    case Qt::ImCurrentSelection:
      return editor_.isSecure() ? QString() : text.mid(selected.location, selected.length);
    default:
      return {};
  }
}
