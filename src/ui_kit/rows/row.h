#pragma once

#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image.h"

#include <functional>
#include <optional>
#include <vector>

// One row of a settings-like screen, as data. Texts are shown as they stand.
struct Row {
  QString title;
  QString value;     // at the right
  QString subtitle;  // or below the title
  Image picture;     // before the title

  // A row with a state has a switch. The switch has turned already when `toggled` is called, and shows `isOn`
  // again at the screen's next refresh().
  std::optional<bool> isOn;
  std::function<void(bool isOn)> toggled;

  // A row with an action lights up under the finger and has an arrow.
  std::function<void()> action;
  bool hasArrow = true;
  std::shared_ptr<View> accessory;  // at the right, before the arrow if there is one

  double height = 44;
  // For the odd row: a last touch to the cell that was made from the above, or a cell of its own in its
  // place.
  std::function<void(TableViewCell&)> adjust;
  std::function<std::shared_ptr<TableViewCell>()> makeCell;
};

struct RowSection {
  std::vector<Row> rows;
  QString heading;  // grey words above the rows
  QString note;     // and below them, on as many lines as they need
};
using RowSections = std::vector<RowSection>;

// What the rows of one screen have in common. Titles have the size 16.
struct RowLook {
  QColor titleColor{37, 37, 37};
  QColor valueColor = palette::secondaryText();
  double valueSize = 16;
  QColor noteColor = palette::secondaryText();
  bool highlights = true;

  // For rows that tell facts: the name is grey and the value black.
  static RowLook facts() { return {.titleColor{102, 102, 102}, .valueColor = Qt::black}; }
};
