#include "platform/views/text/character_finder.h"

#include <algorithm>

namespace {

// Two of them make a flag.
bool isHalfFlag(const QString& text, qsizetype at) {
  return at >= 0 && at + 1 < text.size() && text[at] == QChar(0xD83C) && text[at + 1] >= QChar(0xDDE6) &&
         text[at + 1] <= QChar(0xDDFF);
}

char32_t codeAt(const QString& text, qsizetype at) {
  const bool isPair = text[at].isHighSurrogate() && at + 1 < text.size() && text[at + 1].isLowSurrogate();
  return isPair ? QChar::surrogateToUcs4(text[at], text[at + 1]) : text[at].unicode();
}

// Whether the character there goes on: in the second half of a pair, or with a sign that belongs to an emoji.
bool isWithinEmoji(const QString& text, qsizetype at) {
  constexpr char16_t kJoiner = 0x200D;
  if (text[at].isLowSurrogate() && text[at - 1].isHighSurrogate()) return true;
  const char32_t next = codeAt(text, at);
  const bool isSkin = next >= 0x1F3FB && next <= 0x1F3FF, isTag = next >= 0xE0020 && next <= 0xE007F;
  const bool isSign = next == 0xFE0F || next == 0x20E3 || next == kJoiner || isSkin || isTag;
  return isSign || (text[at - 1] == kJoiner && QChar::category(next) == QChar::Symbol_Other);
}

}  // namespace

CharacterFinder::CharacterFinder(const QString& text, qsizetype position)
    : text_(text), finder_(QTextBoundaryFinder::Grapheme, text_), position_(position) {}

// Qt 6.4 takes flags apart that follow another emoji, so their halves are counted here.
bool CharacterFinder::isAtBoundary() {
  if (isHalfFlag(text_, position_) && isHalfFlag(text_, position_ - 2)) {
    int before = 0;
    while (isHalfFlag(text_, position_ - 2 * (before + 1))) ++before;
    return before % 2 == 0;
  }
  // Behind Thai, Tibetan and Indian letters it takes each emoji apart.
  if (position_ > 0 && isWithinEmoji(text_, position_)) return false;
  finder_.setPosition(position_);
  return finder_.isAtBoundary();
}

qsizetype CharacterFinder::toNext() {
  position_ = std::min(position_ + 1, text_.size());
  while (position_ < text_.size() && !isAtBoundary()) ++position_;
  return position_;
}

qsizetype CharacterFinder::toPrevious() {
  position_ = std::max<qsizetype>(position_ - 1, 0);
  while (position_ > 0 && !isAtBoundary()) --position_;
  return position_;
}
