#include "ui_kit/cells/cell_look.h"

#include "platform/base/notification_center.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "utilities/theme.h"

namespace cells {
namespace {

constexpr double kPortraitSide = 40;

// Cells are kept for as long as their list, and the skin may change meanwhile.
class SelectionView : public View {
 public:
  using View::View;

 private:
  Observation skin_ = observe(kChangeBackgroundSuiteNotification, [this](const Notification&) {
    setBackgroundColor(ThemeManager::themeCellHighlightedColor());
  });
};

}  // namespace

void roundFace(ImageView& face, double side) {
  face.setCornerRadius(side * 0.18);
  face.setClipsToBounds(true);
}

void showThemeSelection(TableViewCell& cell) {
  if (!cell.selectedBackgroundView())
    cell.setSelectedBackgroundView(std::make_shared<SelectionView>(cell.bounds()));
  cell.selectedBackgroundView()->setBackgroundColor(ThemeManager::themeCellHighlightedColor());
}

void showThemeMark(TableViewCell& cell) {
  if (!cell.editMark()) return;
  const bool isChosen = cell.isSelected() || cell.isHighlighted();
  cell.editMark()->setImage(themeImage(isChosen ? "choose_2" : "blue122/choose_1"));
}

void showPortraitLook(TableViewCell& cell, double detailSize) {
  cell.setSeparatorInset(0);
  cell.setBackgroundColor(Qt::white);
  showThemeSelection(cell);
  cell.textLabel()->setFont(Font::system(18));
  cell.textLabel()->setTextColor(Qt::black);
  cell.textLabel()->setLineBreak(LineBreak::kTruncateMiddle);  // groups of one kind differ at their end
  if (Label* const detail = cell.detailTextLabel()) {
    detail->setFont(Font::system(detailSize));
    detail->setTextColor(white(0.5));
  }
  roundFace(*cell.imageView(), kPortraitSide);
}

}  // namespace cells
