#include "platform/objects/text_match.h"

#include <algorithm>

namespace objects {
namespace {

QString withoutAccents(const QString& text) {
  QString plain;
  for (QChar c : text.normalized(QString::NormalizationForm_D)) {
    if (c.category() != QChar::Mark_NonSpacing) plain.append(c);
  }
  return plain;
}

}  // namespace

bool matchesText(const QString& text, const QString& wanted, int match) {
  if (wanted.isEmpty()) return true;
  if (text.isEmpty()) return false;
  if (match & kIgnoreAccents) {
    return matchesText(withoutAccents(text), withoutAccents(wanted), match & ~kIgnoreAccents);
  }
  auto sensitivity = match & kIgnoreCase ? Qt::CaseInsensitive : Qt::CaseSensitive;
  if (match & kBegins) return text.startsWith(wanted, sensitivity);
  if (match & kEnds) return text.endsWith(wanted, sensitivity);
  return text.contains(wanted, sensitivity);
}

TextMatcher::TextMatcher(const QString& wanted, int match)
    : wanted_(wanted), match_(match), bytes_(wanted.toStdString()) {
  if ((match & ~kIgnoreCase) != kContains || !wanted.isValidUtf16()) return;
  way_ = Way::kBytes;
  if (!(match & kIgnoreCase)) return;
  for (const char32_t c : wanted.toUcs4()) {
    if (!QChar::isLower(c) && QChar::toLower(c) == c && QChar::toUpper(c) == c) continue;
    way_ = c < 0x80 ? Way::kAsciiLetters : Way::kDecoded;
    if (way_ == Way::kDecoded) return;
  }
  // The Turkish İ, which has no plain lower form, would become two characters.
  for (char& c : bytes_) c = c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c;
}

bool TextMatcher::matches(std::string_view utf8) const {
  if (way_ == Way::kBytes) {
    // Chinese characters differ mostly in their last byte, so that one is looked for.
    if (bytes_.empty()) return true;
    const size_t before = bytes_.size() - 1;
    for (size_t at = utf8.find(bytes_.back(), before); at != utf8.npos;
         at = utf8.find(bytes_.back(), at + 1)) {
      if (utf8.substr(at - before, bytes_.size()) == bytes_) return true;
    }
    return false;
  }
  if (way_ == Way::kAsciiLetters) {
    const auto isSame = [](char c, char lower) {
      return (c >= 'A' && c <= 'Z' ? c + 'a' - 'A' : c) == lower;
    };
    if (!std::ranges::search(utf8, bytes_, isSame).empty()) return true;
    // Two other letters are forms of these: the long s and the Kelvin sign.
    if (utf8.find("\u017F") == utf8.npos && utf8.find("\u212A") == utf8.npos) return false;
  }
  return matchesText(QString::fromUtf8(utf8.data(), qsizetype(utf8.size())), wanted_, match_);
}

}  // namespace objects
