#include "ui_kit/cells/custom_cell.h"

#include "ui_kit/cells/cell_look.h"
#include "utilities/geometry.h"

CustomCell::CustomCell(CellStyle style, const QString& reuseIdentifier)
    : TableViewCell(style, reuseIdentifier) {
  setSeparatorInset(0);
  const auto background = std::make_shared<View>();
  background->setBackgroundColor(Qt::white);
  setBackgroundView(background);
  setBackgroundColor(Qt::transparent);
  cells::showThemeSelection(*this);
}

void CustomCell::setAccessoryViewOffset(double offset) {
  accessoryViewOffset_ = offset;
  setNeedsLayout();
}

void CustomCell::setHighlighted(bool highlighted, bool animated) {
  TableViewCell::setHighlighted(highlighted, animated);
  cells::showThemeMark(*this);
}

void CustomCell::setSelected(bool selected, bool animated) {
  TableViewCell::setSelected(selected, animated);
  cells::showThemeMark(*this);
}

void CustomCell::setEditing(bool editing, bool animated) {
  TableViewCell::setEditing(editing, animated);
  cells::showThemeMark(*this);
}

void CustomCell::layoutSubviews() {
  TableViewCell::layoutSubviews();
  if (accessoryView()) frame::setX(*accessoryView(), frame::minX(*accessoryView()) + accessoryViewOffset_);
}
