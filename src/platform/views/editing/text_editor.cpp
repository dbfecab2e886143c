#include "platform/views/editing/text_editor.h"

#include "platform/views/text/character_finder.h"
#include "platform/views/tree/color.h"

#include <QInputMethodEvent>
#include <QScopedValueRollback>
#include <QTextBoundaryFinder>
#include <QTextCharFormat>

void TextEditor::setText(const QString& text) {
  ++revision_;
  composition_.clear();
  done_.clear();
  undone_.clear();
  text_ = text;
  relayout();
  const int end = static_cast<int>(text_.size());
  select(end, {end});
}

TextRange TextEditor::selection() const { return {std::min(anchor_, caret_), std::abs(anchor_ - caret_)}; }

void TextEditor::setSelection(TextRange range) { select(range.location, {range.end()}); }

void TextEditor::select(int anchor, TextLayout::Gap gap) {
  column_.reset();
  const auto inside = [this](int position) {
    position = std::clamp(position, 0, static_cast<int>(text_.size()));
    const bool isInPair = position > 0 && position < text_.size() && text_.at(position).isLowSurrogate() &&
                          text_.at(position - 1).isHighSurrogate();
    return isInPair ? position - 1 : position;
  };
  anchor = inside(anchor);
  const int caret = inside(gap.position);
  if (anchor == anchor_ && caret == caret_ && gap.isLineEnd == isAtLineEnd_) return;
  isAtLineEnd_ = gap.isLineEnd;
  anchor_ = anchor;
  caret_ = caret;
  if (isComposing()) relayout();
  if (lookChanged) lookChanged();
  if (selectionChanged) selectionChanged();
}

void TextEditor::moveTo(TextLayout::Gap gap, bool keepsAnchor) {
  select(keepsAnchor ? anchor_ : gap.position, gap);
}

void TextEditor::selectWordAt(int character) {
  if (text_.isEmpty()) return;
  const int size = static_cast<int>(text_.size());
  if (isSecure_) return setSelection({0, size});  // nobody sees its words
  character = std::clamp(character, 0, size - 1);
  if (text_.at(character) == u'\n') return;  // it would go with the next letter
  QTextBoundaryFinder finder(QTextBoundaryFinder::Word, text_);
  finder.setPosition(character + 1);
  if (!finder.isAtBoundary()) finder.toNextBoundary();
  const auto end = finder.position();
  finder.toPreviousBoundary();
  setSelection({static_cast<int>(finder.position()), static_cast<int>(end - finder.position())});
}

void TextEditor::handle(const QInputMethodEvent& event) {
  const bool wasComposing = isComposing();
  composition_.clear();
  if (!event.commitString().isEmpty() || event.replacementLength() > 0) {
    TextRange range = selection();
    if (event.replacementLength() > 0) {
      const int size = static_cast<int>(text_.size());
      const int start = std::clamp(caret_ + event.replacementStart(), 0, size);
      range = {start, std::min(event.replacementLength(), size - start)};
    }
    relayout();
    isCommitting_ = true;
    // A step of its own: who has chosen the wrong characters takes back nothing else.
    edit(range, cleaned(event.commitString()), false);
    isCommitting_ = false;
  }
  composition_ = event.preeditString();
  compositionCaret_ = static_cast<int>(composition_.size());
  compositionMarks_.clear();
  for (const QInputMethodEvent::Attribute& attribute : event.attributes()) {
    if (attribute.type == QInputMethodEvent::Cursor) compositionCaret_ = attribute.start;
    if (attribute.type == QInputMethodEvent::TextFormat &&
        attribute.value.value<QTextFormat>().hasProperty(QTextFormat::BackgroundBrush)) {
      compositionMarks_.push_back({attribute.start, attribute.length});
    }
  }
  if (wasComposing || isComposing()) {
    relayout();
    if (lookChanged) lookChanged();
  }
}

void TextEditor::endComposition() {
  if (!isComposing()) return;
  composition_.clear();
  relayout();
  if (lookChanged) lookChanged();
}

// Text from outside may hold anything. Office programs break lines with a vertical tab, and pages with a form
// feed.
QString TextEditor::cleaned(QString text) const {
  text.replace(QStringLiteral("\r\n"), QStringLiteral("\n"));
  for (QChar& character : text) {
    if (QStringView(u"\r\v\f\u2028\u2029").contains(character)) character = u'\n';
  }
  if (!isMultiline_) {
    // What is copied from a table brings its line end along. A blank in its place would make a password
    // wrong.
    while (text.endsWith(u'\n')) text.chop(1);
    text.replace(u'\n', u' ');
    // So would a sign that nobody sees. Web pages put them between words, and phones around numbers.
    text.removeIf([](QChar character) {
      const bool joins = character == QChar(0x200C) || character == QChar(0x200D);  // or parts, in Persian
      return character.category() == QChar::Other_Format && !joins;
    });
  }
  text.removeIf([](QChar character) {
    return character.category() == QChar::Other_Control && character != u'\n' && character != u'\t';
  });
  // A password from a mail or a table may bring a blank along, which nobody sees among the points.
  return isSecure_ && isPasting_ ? text.trimmed() : text;
}

bool TextEditor::insert(const QString& text) {
  const QString clean = cleaned(text);
  if (clean.isEmpty()) return false;
  return edit(selection(), clean, clean.size() <= 2);
}

// Megabytes are copied by mistake. Laying them out would hold the window, only for the field to cut them.
bool TextEditor::paste(const QString& text) {
  constexpr qsizetype kMost = 100'000;
  const bool splitsPair = text.size() > kMost && text[kMost - 1].isHighSurrogate();
  const QScopedValueRollback pasting(isPasting_, true);
  return insert(text.left(kMost - splitsPair));
}

bool TextEditor::erase(Unit unit, bool forward) {
  TextRange range = selection();
  if (range.isEmpty()) {
    const int other = boundary(unit, forward).position;
    range = {std::min(caret_, other), std::abs(caret_ - other)};
  }
  return !range.isEmpty() && edit(range, {}, unit == Unit::kCharacter);
}

void TextEditor::replace(TextRange range, const QString& replacement) {
  composition_.clear();
  remember(range, replacement, false);
  undone_.clear();
  put(range, replacement, range.location + static_cast<int>(replacement.size()));
}

void TextEditor::shorten(int length) {
  if (length > 0 && length < text_.size() && text_.at(length - 1).isHighSurrogate()) --length;
  if (length >= text_.size()) return;
  undone_.clear();
  if (!done_.empty()) {
    Change& last = done_.back();
    const int end = last.location + static_cast<int>(last.after.size());
    const int start = std::min(last.location, length);
    last.before = text_.mid(start, last.location - start) + last.before + text_.mid(end);
    last.after = text_.mid(start, length - start);
    last.location = start;
    if (last.before == last.after) done_.pop_back();
  }
  put({length, static_cast<int>(text_.size()) - length}, {}, std::min(caret_, length));
}

bool TextEditor::edit(TextRange range, const QString& replacement, bool isTyping) {
  if (range.isEmpty() && replacement.isEmpty()) return false;
  const int before = revision_;
  if (mayChange && !mayChange(range, replacement)) return false;
  // Somebody set the text and allowed the edit as well: the range means nothing any more.
  if (revision_ != before) return false;
  remember(range, replacement, isTyping);
  undone_.clear();
  return apply(range, replacement);
}

bool TextEditor::apply(TextRange range, const QString& replacement) {
  put(range, replacement, range.location + static_cast<int>(replacement.size()));
  if (textChanged) textChanged();
  return true;
}

void TextEditor::put(TextRange range, const QString& replacement, int caret) {
  ++revision_;
  text_.replace(range.location, range.length, replacement);
  column_.reset();
  relayout();
  anchor_ = caret_ = caret;
  isAtLineEnd_ = false;
  if (lookChanged) lookChanged();
  if (selectionChanged) selectionChanged();
}

void TextEditor::remember(TextRange range, const QString& replacement, bool isTyping) {
  const QString before = text_.mid(range.location, range.length);
  if (isTyping && !done_.empty() && done_.back().isTyping && !replacement.startsWith(u'\n')) {
    Change& last = done_.back();
    const int lastEnd = last.location + static_cast<int>(last.after.size());
    const bool isNextWord = last.after.endsWith(u' ') && !replacement.startsWith(u' ');
    if (before.isEmpty() && range.location == lastEnd && !last.after.isEmpty() && !isNextWord) {
      last.after += replacement;
      return;
    }
    if (replacement.isEmpty() && last.after.isEmpty() && range.end() == last.location) {  // goes on deleting
      last.before.prepend(before);
      last.location = range.location;
      return;
    }
  }
  done_.push_back({range.location, before, replacement, isTyping});
  constexpr size_t kMostSteps = 200;
  if (done_.size() > kMostSteps) done_.erase(done_.begin());
}

bool TextEditor::undo() {
  if (done_.empty()) return false;
  const QScopedValueRollback undoing(isUndoing_, true);
  const Change change = done_.back();
  const TextRange range{change.location, static_cast<int>(change.after.size())};
  const int before = revision_;
  if (mayChange && !mayChange(range, change.before)) return false;
  if (revision_ != before) return false;
  done_.pop_back();
  undone_.push_back(change);
  return apply(range, change.before);
}

bool TextEditor::redo() {
  if (undone_.empty()) return false;
  const QScopedValueRollback undoing(isUndoing_, true);
  const Change change = undone_.back();
  const TextRange range{change.location, static_cast<int>(change.before.size())};
  const int before = revision_;
  if (mayChange && !mayChange(range, change.after)) return false;
  if (revision_ != before) return false;
  undone_.pop_back();
  done_.push_back(change);
  done_.back().isTyping = false;
  return apply(range, change.after);
}

TextLayout::Gap TextEditor::boundary(Unit unit, bool forward) const {
  const int size = static_cast<int>(text_.size());
  if (isSecure_ && unit == Unit::kWord) unit = Unit::kText;  // nobody sees its words
  switch (unit) {
    case Unit::kText:
      return {forward ? size : 0};
    case Unit::kLine: {
      const TextLayout& lines = layout();
      const int line = lines.lineAt({caret_, isAtLineEnd_});
      const TextRange range = lines.lineRange(line);
      if (!forward) return {inText(range.location)};
      if (line == lines.lineCount() - 1) return {size};
      const int end = inText(range.end());
      // What is written behind a blank at which the line was wrapped would stand in the next one.
      const bool stopsBefore = end > 0 && QStringView(u"\n ").contains(text_.at(end - 1));
      return {stopsBefore ? end - 1 : end, !stopsBefore};
    }
    case Unit::kCharacter:
    case Unit::kWord:
      break;
  }
  if (unit == Unit::kCharacter) {
    CharacterFinder characters(text_, caret_);
    return {static_cast<int>(forward ? characters.toNext() : characters.toPrevious())};
  }
  QTextBoundaryFinder finder(QTextBoundaryFinder::Word, text_);
  finder.setPosition(caret_);
  const auto step = [&] { return forward ? finder.toNextBoundary() : finder.toPreviousBoundary(); };
  auto next = step();
  // A word takes the blanks before it along.
  while (next > 0 && next < size) {
    const auto characters =
        QStringView(text_).mid(std::min<qsizetype>(next, caret_), std::abs(next - caret_));
    if (!characters.trimmed().isEmpty()) break;
    next = step();
  }
  return {next < 0 ? (forward ? size : 0) : static_cast<int>(next)};
}

void TextEditor::move(Unit unit, bool forward, bool keepsAnchor) {
  const TextRange selected = selection();
  if (unit == Unit::kCharacter && !keepsAnchor && !selected.isEmpty()) {
    moveTo({forward ? selected.end() : selected.location}, false);
  } else {
    moveTo(boundary(unit, forward), keepsAnchor);
  }
}

void TextEditor::moveLine(int lines, bool keepsAnchor) {
  const TextLayout& layout = this->layout();
  const TextLayout::Gap here{caret_, isAtLineEnd_};
  const int line = layout.lineAt(here) + lines;
  const double column = column_.value_or(layout.caretRect(here).x());
  if (line < 0 || line >= layout.lineCount()) {
    moveTo({lines < 0 ? 0 : static_cast<int>(text_.size())}, keepsAnchor);
    return;
  }
  moveTo(gapAt({column, layout.lineRect(line).center().y()}), keepsAnchor);
  column_ = column;
}

void TextEditor::setFont(const Font& font) {
  font_ = font;
  relayout();
}

void TextEditor::setColor(const QColor& color) {
  color_ = color;
  if (lookChanged) lookChanged();
}

void TextEditor::setSecure(bool isSecure) {
  isSecure_ = isSecure;
  relayout();
}

void TextEditor::setMultiline(bool isMultiline) {
  isMultiline_ = isMultiline;
  relayout();
}

void TextEditor::setWidth(double width) {
  if (width == width_) return;
  width_ = width;
  relayout();
}

void TextEditor::setStyling(std::function<void(AttributedText&)> styling) {
  styling_ = std::move(styling);
  relayout();
}

void TextEditor::relayout() { layout_.reset(); }

// What is typed into a secure field. The character in the text counts for nothing but its place.
AttributedText TextEditor::points(int count) const {
  AttributedText text(QString(count, QChar(0x2022)), font_);
  const double size = font_.size();
  auto point = InlinePicture::make({size * 0.6, font_.lineHeight()}, font_);
  point->draw = [this, radius = size * 0.2](QPainter& painter, const QRectF& box) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(color_);
    painter.drawEllipse(box.center(), radius, radius);
  };
  text.style({0, count}, [&](TextAttributes& attributes) { attributes.picture = point; });
  return text;
}

// While something is composed, it stands in place of the selection, which goes only with the commit.
const TextLayout& TextEditor::layout() const {
  if (layout_) return *layout_;
  AttributedText shown(text_, font_);
  if (styling_) styling_(shown);
  if (isComposing()) {
    const TextRange selected = selection();
    shown.replace(selected, composition_);
    shown.style({selected.location, static_cast<int>(composition_.size())},
                [](TextAttributes& attributes) { attributes.isUnderlined = true; });
    for (const TextRange& mark : compositionMarks_) {
      shown.style({selected.location + mark.location, mark.length},
                  [](TextAttributes& attributes) { attributes.background = palette::selection(); });
    }
  }
  if (isSecure_ && shown.length() > 0) shown = points(shown.length());
  ParagraphStyle style;
  if (!isMultiline_) style.lineBreak = LineBreak::kClip;
  layout_ = std::make_unique<TextLayout>(shown, style, QSizeF(width_, TextLayout::kUnlimited));
  return *layout_;
}

QRectF TextEditor::caretRect() const {
  if (isComposing()) return layout().caretRect({selection().location + compositionCaret_});
  return layout().caretRect({caret_, isAtLineEnd_});
}

TextLayout::Gap TextEditor::gapAt(const QPointF& point) const {
  const TextLayout::Gap gap = layout().gapAt(point);
  return isComposing() ? TextLayout::Gap{inText(gap.position)} : gap;
}

int TextEditor::characterAt(const QPointF& point) const {
  const TextLayout& lines = layout();
  const TextLayout::Gap gap = lines.gapAt(point);
  const int line = lines.lineAt(gap);
  const int under = lines.characterAt({point.x(), lines.lineRect(line).center().y()});
  const bool isBehind = gap.position > lines.lineRange(line).location;
  return inText(under >= 0 ? under : gap.position - isBehind);
}

int TextEditor::inText(int shown) const {
  const TextRange selected = selection();
  if (!isComposing() || shown <= selected.location) return shown;
  return std::max(selected.end(), shown - static_cast<int>(composition_.size()) + selected.length);
}

void TextEditor::draw(QPainter& painter, const QPointF& origin, bool showsSelection) const {
  const TextRange selected = selection();
  if (showsSelection && !selected.isEmpty() && !isComposing()) {
    for (const QRectF& rect : layout().rects(selected)) {
      painter.fillRect(rect.translated(origin), palette::selection());
    }
  }
  layout().draw(painter, origin, color_);
}
