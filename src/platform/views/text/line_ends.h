#pragma once

#include <optional>
#include <QString>
#include <QTextBoundaryFinder>

// Where the lines of a text may end. All places have a rank, and a line ends at the last of the best that
// fit.
class LineEnds {
 public:
  // Unless words are kept whole, a line may end nearly anywhere, but not before a comma.
  LineEnds(const QString& text, bool keepsWords) : text_(text), keepsWords_(keepsWords) {}

  // That place in a line which begins at `start` and would be full at `end`.
  int last(int start, int end);

 private:
  enum Place { kWithinWord, kWithinFigures, kWithinRow, kBetweenWords };  // the best comes last

  Place before(int i);
  bool isOfWord(int i) const;
  bool isWithinCell(int i) const;

  QString text_;
  bool keepsWords_;
  std::optional<QTextBoundaryFinder> breaks_;  // of the language; a text with one line needs none
};
