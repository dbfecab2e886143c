#pragma once

#include "notices/team/cards/ad_cell_content_view.h"
#include "platform/views/touches/gesture_recognizer.h"

struct AdHyperTextMessageOne;
class ImageView;
class Label;

// An article on a card of several: the first as a large picture with its title on it, the others as a line
// with a small one.
class AdMultyHyperTextCellSubView : public AdCellContentView {
 public:
  AdMultyHyperTextCellSubView();

  // When it has its frame.
  void setOne(const AdHyperTextMessageOne& one, bool isFirst);
  void prepareForReuse();

  std::function<void()> cellSubviewTap;
  std::function<void(GestureRecognizer::State)> cellSubViewLongPressed;
  // For a recognizer that somebody puts on it.
  void longPressHandle(const GestureRecognizer& press) { cellSubViewLongPressed(press.state()); }
  const std::shared_ptr<ImageView> imageView;
  const std::shared_ptr<Label> titleLabel;
  const std::shared_ptr<View> separatorLine;
};
