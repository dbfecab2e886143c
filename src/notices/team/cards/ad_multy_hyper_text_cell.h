#pragma once

#include "notices/team/cards/ad_cell.h"
#include "platform/base/timer.h"
#include "platform/views/touches/gesture_recognizer.h"

class AdMultyHyperTextCellSubView;

// The card of several articles. Their views go back to the program's pool when the cell is used again.
class AdMultyHyperTextCell : public AdCell {
 public:
  using AdCell::AdCell;

  void setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message) override;
  void prepareForReuse() override;
  void setSubviewsHighlighted(bool highlighted);
  // Only what has been tapped turns grey.
  void setHighlighted(bool, bool = false) override {}
  void setSelected(bool, bool = false) override {}

 private:
  void cellSubViewLongPressed(GestureRecognizer::State state);

  std::vector<std::shared_ptr<AdMultyHyperTextCellSubView>> articles_;
  Timer flash_;
};
