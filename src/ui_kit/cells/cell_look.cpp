#include "ui_kit/cells/cell_look.h"

#include "platform/views/tree/image_view.h"
#include "utilities/theme.h"

namespace cells {

void showThemeSelection(TableViewCell& cell) {
  if (!cell.selectedBackgroundView()) cell.setSelectedBackgroundView(std::make_shared<View>(cell.bounds()));
  cell.selectedBackgroundView()->setBackgroundColor(ThemeManager::themeCellHighlightedColor());
}

void showThemeMark(TableViewCell& cell) {
  if (!cell.editMark()) return;
  const bool isChosen = cell.isSelected() || cell.isHighlighted();
  cell.editMark()->setImage(themeImage(isChosen ? "choose_2" : "blue122/choose_1"));
}

}  // namespace cells
