#include "utilities/pinyin.h"

namespace {

constexpr char kLetters[] =
#include "utilities/pinyin_letters.inc"
    ;
constexpr char16_t kFirst = 0x4E00;
constexpr char16_t kLast = 0x9FA6;
static_assert(sizeof kLetters == kLast - kFirst + 2);

}  // namespace

QString pinyin::lettersOf(const QString& text) {
  QString letters(text.size(), Qt::Uninitialized);
  for (qsizetype i = 0; i < text.size(); ++i) {
    const char16_t c = text[i].unicode();
    letters[i] = c >= kFirst && c <= kLast ? QChar(kLetters[c - kFirst]) : QChar(c & 0xFF);
  }
  return letters;
}

QChar pinyin::firstLetterOf(const QString& name) {
  if (name.isEmpty()) return '{';
  const QChar first = name[0];
  if (first.unicode() >= kFirst && first.unicode() <= kLast) return kLetters[first.unicode() - kFirst];
  return first.toUpper() != first.toLower() ? first : QChar('{');
}
