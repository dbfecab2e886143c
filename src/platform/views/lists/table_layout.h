#pragma once

#include "platform/views/lists/index_path.h"

#include <deque>
#include <optional>
#include <vector>

// Where everything in a table stands: heights go in, positions come out. Positions count from the top of the
// table's content. Finding the rows of a stretch takes as long with ten thousand rows as with ten.
class TableLayout {
 public:
  TableLayout() = default;
  // What lies above the first section (the table's header view).
  explicit TableLayout(double top) : top_(top) {}

  void addSection(double headerHeight, const std::vector<double>& rowHeights, double footerHeight);
  // Rows that are all alike take no time or memory, however many they are.
  void addSection(double headerHeight, int rowCount, double rowHeight, double footerHeight);
  // Other rows in the place of the first `count` of the first section; it takes no longer when many follow.
  void replaceFirstRows(int count, const std::vector<double>& rowHeights);

  int sectionCount() const { return int(sections_.size()); }
  int rowCount(int section) const;
  bool hasRow(IndexPath path) const;
  // The end of the last section.
  double bottom() const { return sections_.empty() ? top_ : sections_.back().bottom; }

  // A stretch of the content.
  struct Span {
    double top = 0;
    double bottom = 0;
    double height() const { return bottom - top; }
  };
  // The path must exist.
  Span row(IndexPath path) const;
  Span section(int section) const;
  Span header(int section) const;
  Span footer(int section) const;

  std::optional<IndexPath> rowAt(double position) const;
  // Rows and sections that show within the stretch, in order; what has no height never shows.
  std::vector<IndexPath> rowsIn(Span stretch) const;
  std::vector<int> sectionsIn(Span stretch) const;

 private:
  struct Section {
    double top;
    double firstRow;
    std::deque<double> rowBottoms;  // from the origin, so that all move when it does
    double bottom;
    double origin = 0;
    int evenRows = 0;  // in the place of `rowBottoms`
    double evenHeight = 0;

    int rowCount() const { return evenRows + int(rowBottoms.size()); }
    double rowBottom(int row) const {
      return evenRows > 0 ? firstRow + (row + 1) * evenHeight : origin + rowBottoms[row];
    }
    double rowTop(int row) const { return row == 0 ? firstRow : rowBottom(row - 1); }
    int firstRowBelow(double position) const;
  };
  // The first section that ends below the position.
  int firstSectionBelow(double position) const;

  double top_ = 0;
  std::vector<Section> sections_;
};
