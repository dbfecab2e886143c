#pragma once

#include <QTextBoundaryFinder>

// Goes through a text by what a user calls a character: an emoji with all that belongs to it is one.
class CharacterFinder {
 public:
  explicit CharacterFinder(const QString& text, qsizetype position = 0);

  // The next boundary that way; the text's end where there is no further one.
  qsizetype toNext();
  qsizetype toPrevious();

 private:
  bool isAtBoundary();

  const QString text_;
  QTextBoundaryFinder finder_;
  qsizetype position_;
};
