#include "platform/views/lists/table_layout.h"

#include <algorithm>

void TableLayout::addSection(double headerHeight, const std::vector<double>& rowHeights,
                             double footerHeight) {
  Section section{bottom(), bottom() + headerHeight, {}, 0};
  section.rowBottoms.reserve(rowHeights.size());
  double position = section.firstRow;
  for (double height : rowHeights) section.rowBottoms.push_back(position += std::max(0.0, height));
  section.bottom = position + footerHeight;
  sections_.push_back(std::move(section));
}

int TableLayout::rowCount(int section) const {
  return section >= 0 && section < sectionCount() ? int(sections_[section].rowBottoms.size()) : 0;
}

bool TableLayout::hasRow(IndexPath path) const { return path.row >= 0 && path.row < rowCount(path.section); }

TableLayout::Span TableLayout::row(IndexPath path) const {
  const Section& section = sections_[path.section];
  return {section.rowTop(path.row), section.rowBottoms[path.row]};
}

TableLayout::Span TableLayout::section(int section) const {
  return {sections_[section].top, sections_[section].bottom};
}

TableLayout::Span TableLayout::header(int section) const {
  return {sections_[section].top, sections_[section].firstRow};
}

TableLayout::Span TableLayout::footer(int section) const {
  const Section& it = sections_[section];
  return {it.rowTop(int(it.rowBottoms.size())), it.bottom};
}

int TableLayout::firstSectionBelow(double position) const {
  return int(std::ranges::upper_bound(sections_, position, {}, &Section::bottom) - sections_.begin());
}

std::optional<IndexPath> TableLayout::rowAt(double position) const {
  const int index = firstSectionBelow(position);
  if (index == sectionCount()) return {};
  const Section& section = sections_[index];
  const auto row = std::ranges::upper_bound(section.rowBottoms, position);
  if (position < section.firstRow || row == section.rowBottoms.end()) return {};
  return IndexPath{index, int(row - section.rowBottoms.begin())};
}

std::vector<IndexPath> TableLayout::rowsIn(Span stretch) const {
  std::vector<IndexPath> found;
  for (int s = firstSectionBelow(stretch.top); s < sectionCount() && sections_[s].top < stretch.bottom; ++s) {
    const Section& section = sections_[s];
    int row = int(std::ranges::upper_bound(section.rowBottoms, stretch.top) - section.rowBottoms.begin());
    for (; row < int(section.rowBottoms.size()) && section.rowTop(row) < stretch.bottom; ++row) {
      if (section.rowBottoms[row] > section.rowTop(row)) found.push_back({s, row});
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
