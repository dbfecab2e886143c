#include "ui_kit/swipe/swipe_table_cell.h"

#include "platform/base/localized.h"
#include "platform/views/tree/color.h"
#include "ui_kit/cells/cell_look.h"

SwipeTableCell::SwipeTableCell(CellStyle style, const QString& reuseIdentifier, TableView& table)
    : RJTableViewCell(style, reuseIdentifier, table) {
  RJUtilityButtons buttons;
  rj_addUtilityButtonWithColor(buttons, rgb(255, 59, 48), localized("delete"));
  setRightUtilityButtons(buttons);
  setSeparatorInset(0);
  setBackgroundColor(white(245 / 255.0));
  const auto background = std::make_shared<View>();
  background->setBackgroundColor(Qt::white);
  setBackgroundView(background);
  cells::showThemeSelection(*this);
}

void SwipeTableCell::setHighlighted(bool highlighted, bool animated) {
  RJTableViewCell::setHighlighted(highlighted, animated);
  cells::showThemeMark(*this);
}

void SwipeTableCell::setSelected(bool selected, bool animated) {
  RJTableViewCell::setSelected(selected, animated);
  cells::showThemeMark(*this);
}

void SwipeTableCell::setEditing(bool editing, bool animated) {
  RJTableViewCell::setEditing(editing, animated);
  cells::showThemeMark(*this);
}
