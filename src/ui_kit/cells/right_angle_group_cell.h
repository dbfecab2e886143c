#pragma once

#include "ui_kit/cells/cell_can_hide_seperator.h"

#include <array>

// The row of settings and the like: white, and in the colour of the skin when selected. With a title on the
// left and a detail on the right it keeps the detail readable and the title out of it.
class RightAngleGroupCell : public CellCanHideSeperator {
 public:
  explicit RightAngleGroupCell(CellStyle style = CellStyle::kDefault, const QString& reuseIdentifier = {});

  // Told by the list's screen, for subclasses that draw their own edges.
  bool isSectionTop = false;
  bool isSectionBottom = false;
  // The room that a long detail may claim from its title; 0: only what the title leaves.
  double detailLabelMinWidthWhenTruncated = 0;

  // Lines that a screen draws into the row, where their frames say. None unless set.
  enum SectionLine { kSectionTopLine, kSectionMidLine, kSectionBottomLine };
  const std::shared_ptr<View>& sectionLine(SectionLine line) const { return lines_[line]; }
  void setSectionLine(SectionLine line, std::shared_ptr<View> view);

  void layoutSubviews() override;

 private:
  std::array<std::shared_ptr<View>, 3> lines_;
};
