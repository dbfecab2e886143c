#include "platform/views/text/line_ends.h"

namespace {

// They stand behind a word, never at the beginning of a line, and these before one, never at the end.
const QString kClosingMarks = QStringLiteral("，。、；：？！）》」』】”’…·～℃㎡,.;:?!)]}>=/");
const QString kOpeningMarks = QStringLiteral("（《「『【“‘¥￥$€£@([{<");

// As numbers of orders and contracts are written.
bool isOfCode(QChar c) { return c.isDigit() || c.isUpper(); }

}  // namespace

int LineEnds::last(int start, int end) {
  if (end == text_.size() || text_[end - 1] == QChar::LineSeparator) return end;
  const int blanks = start;
  while (start < end && text_[start].isSpace()) ++start;
  // What they have moved to the right, such as the date below a letter, would be parted behind its first
  // signs. Otherwise no line is left empty.
  if (start < end && start - blanks > end - start) return start;
  int best = end;
  Place place = before(end);
  for (int i = end - 1; i > start && place < kBetweenWords; --i) {
    const Place other = before(i);
    if (other <= place) continue;
    best = i;
    place = other;
  }
  return best;
}

// A calculation or a row without blanks is one word for the language. Where it is longer than a line, it ends
// before an amount, or behind a comma or a dash of figures with nothing else between them: "+1" above
// "900=14000" would read like other amounts.
LineEnds::Place LineEnds::before(int i) {
  const QChar last = text_[i - 1], next = text_[i];
  // Blanks stay with the line that they end, and accents with their letter.
  if (isWithinCell(i) || next.isSpace() || next.isMark()) return kWithinWord;
  if (last == u' ' || last == u'\t') return kBetweenWords;
  const bool isDrive = last == u':' && next == u'\\';
  const bool isRoot = last == u'/' && (i == 1 || !text_[i - 2].isLetterOrNumber());
  // An address of figures is often longer than what is left behind "http://".
  if (isRoot && i > 2 && text_[i - 3] == u':') return kWithinRow;
  if (isDrive || isRoot || kOpeningMarks.contains(last) || kClosingMarks.contains(next)) return kWithinWord;
  if (!keepsWords_) return kBetweenWords;
  if (isOfWord(i - 1) && isOfWord(i)) {
    const bool isDash = last == u'-' && i > 1 && isOfCode(text_[i - 2]);
    return isDash || last == u',' ? kWithinFigures : kWithinWord;
  }
  // "链接:https" would else be parted within its first word.
  const bool isBehindLabel = last == u':' && i > 1 && text_[i - 2].script() == QChar::Script_Han;
  if (!breaks_) breaks_.emplace(QTextBoundaryFinder::Line, text_);
  breaks_->setPosition(i);
  const bool isPort = last == u':' && next.isDigit();  // nas01:80
  const bool mayEnd = last == u',' || isBehindLabel || (breaks_->isAtBoundary() && !isPort);
  return mayEnd ? kBetweenWords : kWithinRow;
}

// Whether it belongs to a word whose letters stay together, to an amount, to a date or to a time of day.
bool LineEnds::isOfWord(int i) const {
  const QChar c = text_[i], last = i > 0 ? text_[i - 1] : QChar();
  const QChar next = i + 1 < text_.size() ? text_[i + 1] : QChar();
  if (c == u'+' || c == u'\\') return last == c || next == c;  // C++, \\server
  if (c == u'%') return last.isDigit() && !next.isLetterOrNumber();
  if (c == u'.') return next.isDigit();  // No.5
  if (c == u',' || c == u':') return last.isDigit() && next.isDigit();
  if (c == u'-' && isOfCode(last)) return isOfCode(next);  // 2027-01-04, PO-CN-0008
  if (c == u'-') return next.isLetterOrNumber() && !last.isLetter() && last != u')';  // -12, rm -rf
  if (c == u'"' || c == u'\'') return true;                                           // at either end of it
  return c.isDigit() || c.script() == QChar::Script_Latin || c.script() == QChar::Script_Hangul;
}

// A short cell of a pasted table stays whole, as a western word does: a line that began with the second half
// of "单位" would read like a row of its own.
bool LineEnds::isWithinCell(int i) const {
  constexpr int kShort = 6;  // as the names of departments are
  const auto isBorder = [&](int j) {
    return j == text_.size() || text_[j] == u'\t' || text_[j] == QChar::LineSeparator;
  };
  int start = i, end = i;
  while (start > 0 && start > i - kShort && !isBorder(start - 1)) --start;
  while (end < start + kShort && !isBorder(end)) ++end;
  return start > 0 && start < i && text_[start - 1] == u'\t' && isBorder(end);
}
