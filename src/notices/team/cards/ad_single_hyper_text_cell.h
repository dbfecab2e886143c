#pragma once

#include "notices/team/cards/ad_cell.h"
#include "platform/base/timer.h"

// The card of one article: title, cover, summary and the way to all of it.
class AdSingleHyperTextCell : public AdCell {
 public:
  static inline const QString kIdentifier = "singleHyperText";

  AdSingleHyperTextCell();

  void setupWithHyperTextMessage(const std::shared_ptr<AdHyperTextMessage>& message) override;
  // Only what has been tapped turns grey.
  void setHighlighted(bool, bool = false) override {}
  void setSelected(bool, bool = false) override {}

  const std::shared_ptr<Label> titleLabel, summaryLabel, readLabel;
  const std::shared_ptr<ImageView> coverView;
  const std::shared_ptr<View> separatorLine;

 private:
  std::shared_ptr<Label> addLabel(const Font& font, const QColor& color);
  void tapHandle();

  Timer flash_;
};
