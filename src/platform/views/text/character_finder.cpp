#include "platform/views/text/character_finder.h"

#include <algorithm>

namespace {

// Two of them make a flag.
bool isHalfFlag(const QString& text, qsizetype at) {
  return at >= 0 && at + 1 < text.size() && text[at] == QChar(0xD83C) && text[at + 1] >= QChar(0xDDE6) &&
         text[at + 1] <= QChar(0xDDFF);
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
