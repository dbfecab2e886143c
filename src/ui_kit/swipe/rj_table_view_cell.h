#pragma once

#include "platform/base/delegate.h"
#include "platform/base/timer.h"
#include "platform/views/lists/table_view.h"
#include "ui_kit/swipe/rj_utility_button_view.h"

class RJCellScrollView;
class RJTableViewCell;
class LongPressGestureRecognizer;
class TapGestureRecognizer;

enum class RJCellState { kClosed = 0, kLeftOpen = 1, kRightOpen = 2 };

struct RJTableViewCellDelegate {
  std::function<void(RJTableViewCell&, int index)> didTriggerLeftUtilityButton;
  std::function<void(RJTableViewCell&, int index)> didTriggerRightUtilityButton;
  std::function<void(RJTableViewCell&, RJCellState)> scrollingToState;
  std::function<bool(RJTableViewCell&, RJCellState)> canSwipeToState;  // else yes
};

// A row that is dragged aside to uncover buttons. One row of a table is open at a time; the next touch beside
// it only closes it. A row without a delegate can't be dragged.
//
// After a press the row stays open until somebody calls hideUtilityButtons(). A cell that is used again comes
// back closed by itself.
class RJTableViewCell : public TableViewCell {
 public:
  RJTableViewCell(CellStyle style, const QString& reuseIdentifier, TableView& table);

  std::weak_ptr<RJTableViewCellDelegate> delegate;

  RJCellState cellState() const { return state_; }
  const std::shared_ptr<RJCellScrollView>& cellScrollView() const { return scroll_; }
  std::shared_ptr<TableView> containingTableView() const { return table_.lock(); }

  void setLeftUtilityButtons(const RJUtilityButtons& buttons);
  void setRightUtilityButtons(const RJUtilityButtons& buttons);
  double leftUtilityButtonsWidth() const;
  double rightUtilityButtonsWidth() const;  // with the room below a section index

  void hideUtilityButtons(bool animated) override;
  void showRightButtons();
  bool showUtilityButtons() override;

  void prepareForReuse() override;
  void setBackgroundColor(const QColor& color) override;
  void setHighlighted(bool highlighted, bool animated = false) override;
  void setSelected(bool selected, bool animated = false) override;
  void setEditing(bool editing, bool animated) override;
  void layoutSubviews() override;

 private:
  std::shared_ptr<RJUtilityButtonView> replaceStrip(const std::shared_ptr<RJUtilityButtonView>& old,
                                                    const RJUtilityButtons& buttons,
                                                    RJUtilityButtonView::Handler pressed);
  void showLit();
  double offsetOf(RJCellState state) const;

  bool mayBeginDragging(bool isToLeft);
  void scrolled();
  RJCellState stateAfter(double velocity, double target) const;
  void scrollTo(RJCellState state);
  void placeStrips();
  void rest(RJCellState state);
  // The table knows which row is open.
  void recordOpen();
  void forgetOpen();

  std::optional<IndexPath> indexPath() const;
  bool isPictureTouched(const GestureRecognizer& recognizer);
  bool isLinkTouched(const Touch& touch) const;
  void tapped(const GestureRecognizer& tap);
  void pressed(const GestureRecognizer& press);
  void selectRow(bool tells);
  void toggleRow();

  std::weak_ptr<TableView> table_;
  std::shared_ptr<RJCellScrollView> scroll_;
  std::shared_ptr<View> moving_;  // holds all that the row shows
  std::shared_ptr<RJUtilityButtonView> left_, right_;
  std::shared_ptr<TapGestureRecognizer> tap_;
  std::shared_ptr<LongPressGestureRecognizer> press_;
  std::shared_ptr<ScrollDelegate> scrolling_ = std::make_shared<ScrollDelegate>();
  std::shared_ptr<GestureDelegate> tapping_, pressing_;
  Timer closing_;
  double additionalRightPadding_ = 0;
  RJCellState state_ = RJCellState::kClosed;
  bool isSettling_ = false;
  bool isRecorded_ = false;
};
