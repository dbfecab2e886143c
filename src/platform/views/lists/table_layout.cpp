#include "platform/views/lists/table_layout.h"

#include <algorithm>
#include <numeric>

void TableLayout::addSection(double headerHeight, const std::vector<double>& rowHeights,
                             double footerHeight) {
  Section section{bottom(), bottom() + headerHeight, {}, 0};
  double position = section.firstRow;
  for (double height : rowHeights) section.rowBottoms.push_back(position += std::max(0.0, height));
  section.bottom = position + footerHeight;
  sections_.push_back(std::move(section));
}

void TableLayout::addSection(double headerHeight, int rowCount, double rowHeight, double footerHeight) {
  Section section{
      bottom(), bottom() + headerHeight, {}, 0, 0, std::max(0, rowCount), std::max(0.0, rowHeight)};
  section.bottom = section.rowTop(section.evenRows) + footerHeight;
  sections_.push_back(std::move(section));
}

void TableLayout::replaceFirstRows(int count, const std::vector<double>& rowHeights) {
  Section& first = sections_.front();
  for (int row = 0; row < first.evenRows; ++row)
    first.rowBottoms.push_back(first.rowBottom(row) - first.origin);
  first.evenRows = 0;
  double position = first.rowTop(count) - first.origin;
  first.rowBottoms.erase(first.rowBottoms.begin(), first.rowBottoms.begin() + count);
  for (auto height = rowHeights.rbegin(); height != rowHeights.rend(); ++height) {
    first.rowBottoms.push_front(position);
    position -= std::max(0.0, *height);
  }
  const double growth = first.firstRow - (first.origin + position);
  for (Section& section : sections_) {
    section.origin += growth;
    section.bottom += growth;
    if (&section == &first) continue;
    section.top += growth;
    section.firstRow += growth;
  }
}

int TableLayout::Section::firstRowBelow(double position) const {
  int low = 0;
  for (int high = rowCount(); low < high;) {
    const int middle = std::midpoint(low, high);
    if (rowBottom(middle) > position) {
      high = middle;
    } else {
      low = middle + 1;
    }
  }
  return low;
}

int TableLayout::rowCount(int section) const {
  return section >= 0 && section < sectionCount() ? sections_[section].rowCount() : 0;
}

bool TableLayout::hasRow(IndexPath path) const { return path.row >= 0 && path.row < rowCount(path.section); }

TableLayout::Span TableLayout::row(IndexPath path) const {
  const Section& section = sections_[path.section];
  return {section.rowTop(path.row), section.rowBottom(path.row)};
}

TableLayout::Span TableLayout::section(int section) const {
  return {sections_[section].top, sections_[section].bottom};
}

TableLayout::Span TableLayout::header(int section) const {
  return {sections_[section].top, sections_[section].firstRow};
}

TableLayout::Span TableLayout::footer(int section) const {
  const Section& it = sections_[section];
  return {it.rowTop(it.rowCount()), it.bottom};
}

int TableLayout::firstSectionBelow(double position) const {
  return int(std::ranges::upper_bound(sections_, position, {}, &Section::bottom) - sections_.begin());
}

std::optional<IndexPath> TableLayout::rowAt(double position) const {
  const int index = firstSectionBelow(position);
  if (index == sectionCount()) return {};
  const Section& section = sections_[index];
  const int row = section.firstRowBelow(position);
  if (position < section.firstRow || row == rowCount(index)) return {};
  return IndexPath{index, row};
}

std::vector<IndexPath> TableLayout::rowsIn(Span stretch) const {
  std::vector<IndexPath> found;
  for (int s = firstSectionBelow(stretch.top); s < sectionCount() && sections_[s].top < stretch.bottom; ++s) {
    const Section& section = sections_[s];
    int row = section.firstRowBelow(stretch.top);
    for (; row < section.rowCount() && section.rowTop(row) < stretch.bottom; ++row) {
      if (section.rowBottom(row) > section.rowTop(row)) found.push_back({s, row});
    }
  }
  return found;
}

std::vector<int> TableLayout::sectionsIn(Span stretch) const {
  std::vector<int> found;
  for (int s = firstSectionBelow(stretch.top); s < sectionCount() && sections_[s].top < stretch.bottom; ++s) {
    if (sections_[s].bottom > sections_[s].top) found.push_back(s);
  }
  return found;
}
