#include "ui_kit/swipe/rj_table_view_cell.h"

#include "platform/views/text/link_label.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/tap_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/swipe/rj_cell_scroll_view.h"
#include "ui_kit/swipe/rj_long_press_gesture_recognizer.h"

#include <algorithm>

namespace {

constexpr double kFlick = 0.5;  // points a millisecond
constexpr double kClosingSeconds = 0.2;
constexpr double kIndexPadding = 15;  // the section index covers that much of the last button

}  // namespace

RJTableViewCell::RJTableViewCell(CellStyle style, const QString& reuseIdentifier, TableView& table)
    : TableViewCell(style, reuseIdentifier),
      table_(weak(&table)),
      scroll_(std::make_shared<RJCellScrollView>()),
      moving_(std::make_shared<View>()),
      left_(std::make_shared<RJUtilityButtonView>(RJUtilityButtons{}, nullptr)),
      right_(std::make_shared<RJUtilityButtonView>(RJUtilityButtons{}, nullptr)),
      tap_(std::make_shared<TapGestureRecognizer>()),
      press_(std::make_shared<RJLongPressGestureRecognizer>()),
      tapping_(std::make_shared<GestureDelegate>()),
      pressing_(std::make_shared<GestureDelegate>()) {
  if (!ask(table.dataSource(), &TableDataSource::sectionIndexTitles, QStringList(), table).isEmpty()) {
    additionalRightPadding_ = kIndexPadding;
  }
  table.setDirectionalLockEnabled(true);

  scrolling_->didScroll = [this](ScrollView&) { scrolled(); };
  scrolling_->willEndDragging = [this](ScrollView&, const QPointF& velocity, QPointF& target) {
    scrollTo(stateAfter(velocity.x(), target.x()));
  };
  scrolling_->didEndDragging = [this](ScrollView&, bool willDecelerate) {
    if (!willDecelerate) tap_->setEnabled(true);
  };
  scrolling_->didEndDecelerating = [this](ScrollView&) { tap_->setEnabled(true); };
  scrolling_->didEndScrollingAnimation = [this](ScrollView&) {
    isSettling_ = false;
    tap_->setEnabled(true);
    if (state_ == RJCellState::kClosed) press_->setEnabled(true);
  };
  scroll_->setDelegate(scrolling_);
  scroll_->mayBeginDragging = [this](bool isToLeft) { return mayBeginDragging(isToLeft); };

  tap_->addAction([this](GestureRecognizer& tap) { tapped(tap); });
  tapping_->shouldReceiveTouch = [this](GestureRecognizer&, Touch& touch) { return !isLinkTouched(touch); };
  tap_->delegate = tapping_;
  press_->addAction([this](GestureRecognizer& press) { pressed(press); });
  // Who rests before scrolling still scrolls.
  pressing_->shouldRecognizeSimultaneously = [](GestureRecognizer&, GestureRecognizer& other) {
    return dynamic_cast<PanGestureRecognizer*>(&other) != nullptr;
  };
  press_->delegate = pressing_;
  scroll_->addGestureRecognizer(tap_);
  scroll_->addGestureRecognizer(press_);

  moving_->setBackgroundColor(Qt::white);
  scroll_->addSubview(moving_);
  insertSubview(scroll_, 0);
  setContentHolder(moving_);
}

// Buttons.

std::shared_ptr<RJUtilityButtonView> RJTableViewCell::replaceStrip(
    const std::shared_ptr<RJUtilityButtonView>& old, const RJUtilityButtons& buttons,
    RJUtilityButtonView::Handler pressed) {
  old->removeFromSuperview();
  auto strip =
      std::make_shared<RJUtilityButtonView>(buttons, [this, pressed = std::move(pressed)](int index) {
        closing_ = Timer::once(kClosingSeconds, [this] { forgetOpen(); });
        pressed(index);
      });
  scroll_->insertBelow(strip, moving_.get());
  setNeedsLayout();
  return strip;
}

void RJTableViewCell::setLeftUtilityButtons(const RJUtilityButtons& buttons) {
  left_ = replaceStrip(left_, buttons, [this](int index) {
    ask(delegate, &RJTableViewCellDelegate::didTriggerLeftUtilityButton, *this, index);
  });
}

void RJTableViewCell::setRightUtilityButtons(const RJUtilityButtons& buttons) {
  right_ = replaceStrip(right_, buttons, [this](int index) {
    ask(delegate, &RJTableViewCellDelegate::didTriggerRightUtilityButton, *this, index);
  });
}

double RJTableViewCell::leftUtilityButtonsWidth() const { return left_->utilityButtonsWidth(); }

double RJTableViewCell::rightUtilityButtonsWidth() const {
  const double buttons = right_->utilityButtonsWidth();
  return buttons > 0 ? buttons + additionalRightPadding_ : 0;
}

double RJTableViewCell::offsetOf(RJCellState state) const {
  if (state == RJCellState::kLeftOpen) return 0;
  return leftUtilityButtonsWidth() + (state == RJCellState::kRightOpen ? rightUtilityButtonsWidth() : 0);
}

// Look.

void RJTableViewCell::setBackgroundColor(const QColor& color) {
  TableViewCell::setBackgroundColor(color);
  showLit();
}

void RJTableViewCell::setHighlighted(bool highlighted, bool animated) {
  TableViewCell::setHighlighted(highlighted, animated);
  showLit();
}

void RJTableViewCell::setSelected(bool selected, bool animated) {
  TableViewCell::setSelected(selected, animated);
  showLit();
}

void RJTableViewCell::setEditing(bool editing, bool animated) {
  TableViewCell::setEditing(editing, animated);
  showLit();
}

// The selected background lies below everything that moves, which therefore gives it free.
void RJTableViewCell::showLit() {
  const bool isChosen = isHighlighted() || isSelected();
  const bool isLit = isChosen && !isEditing() && selectionStyle() != CellSelectionStyle::kNone;
  moving_->setBackgroundColor(isLit ? Qt::transparent : Qt::white);
  scroll_->setBackgroundColor(isLit ? Qt::transparent : backgroundColor());
  left_->setHidden(isChosen);
  right_->setHidden(isChosen);
}

void RJTableViewCell::layoutSubviews() {
  const double left = leftUtilityButtonsWidth();
  scroll_->setFrame(bounds());
  scroll_->setContentSize({width() + left + rightUtilityButtonsWidth(), height()});
  moving_->setFrame({left, 0, width(), height()});
  TableViewCell::layoutSubviews();
  placeStrips();
  if (scroll_->isDragging() || isSettling_) return;  // what changes under the finger doesn't move it
  scroll_->setContentOffset({offsetOf(state_), 0});
  tap_->setEnabled(true);
}

// The buttons are uncovered from the row's edges; pulled further, their colour follows the content.
void RJTableViewCell::placeStrips() {
  const double x = scroll_->contentOffset().x();
  const double left = leftUtilityButtonsWidth(), right = rightUtilityButtonsWidth();
  const double fromRight = right > 0 ? std::max(0.0, x - left) : 0;
  right_->setFrame({x + width() - fromRight, 0, fromRight, height()});
  right_->setBounds({right - fromRight, 0, fromRight, height()});
  left_->setFrame({x, 0, std::max(0.0, left - x), height()});
}

// Dragging.

bool RJTableViewCell::mayBeginDragging(bool isToLeft) {
  const auto table = table_.lock();
  if (!table || table->isEditing() || delegate.expired()) return false;
  if (table->openIndexPath() && table->openIndexPath() != indexPath()) {
    table->closeOpenCell();
    return false;
  }
  if (state_ != RJCellState::kClosed) return true;
  if (isToLeft && rightUtilityButtonsWidth() <= 0) return false;
  return ask(delegate, &RJTableViewCellDelegate::canSwipeToState, true, *this,
             isToLeft ? RJCellState::kRightOpen : RJCellState::kLeftOpen);
}

void RJTableViewCell::scrolled() {
  const double x = scroll_->contentOffset().x();
  const double rest = leftUtilityButtonsWidth();
  const bool hasNothing = x < rest ? leftUtilityButtonsWidth() <= 0 : rightUtilityButtonsWidth() <= 0;
  if (x != rest && hasNothing) return scroll_->setContentOffset({rest, 0});
  if (isHighlighted() || isSelected()) {
    if (const auto path = indexPath()) table_.lock()->deselectRow(*path, false);
  }
  tap_->setEnabled(false);
  placeStrips();
}

RJCellState RJTableViewCell::stateAfter(double velocity, double target) const {
  const double toLeft = leftUtilityButtonsWidth() / 2;
  const double toRight = leftUtilityButtonsWidth() + rightUtilityButtonsWidth() / 2;
  const RJCellState slow = target > toRight  ? RJCellState::kRightOpen
                           : target < toLeft ? RJCellState::kLeftOpen
                                             : RJCellState::kClosed;
  if (velocity >= kFlick) {
    return state_ == RJCellState::kLeftOpen ? RJCellState::kClosed : RJCellState::kRightOpen;
  }
  if (velocity <= -kFlick) {
    return state_ == RJCellState::kRightOpen ? RJCellState::kClosed : RJCellState::kLeftOpen;
  }
  return slow;
}

void RJTableViewCell::scrollTo(RJCellState state) {
  if (offsetOf(state) == offsetOf(RJCellState::kClosed)) state = RJCellState::kClosed;  // no buttons there
  state_ = state;
  isSettling_ = true;
  press_->setEnabled(state == RJCellState::kClosed);
  tap_->setEnabled(false);  // until the row has come to rest
  scroll_->setContentOffset({offsetOf(state), 0}, true);
  ask(delegate, &RJTableViewCellDelegate::scrollingToState, *this, state);
  if (state == RJCellState::kClosed) {
    closing_ = Timer::once(kClosingSeconds, [this] { forgetOpen(); });
  } else {
    recordOpen();
  }
}

void RJTableViewCell::recordOpen() {
  closing_.stop();
  const auto path = indexPath();
  if (!path) return;
  table_.lock()->setOpenIndexPath(path);
  isRecorded_ = true;
}

void RJTableViewCell::forgetOpen() {
  closing_.stop();
  const auto table = table_.lock();
  if (std::exchange(isRecorded_, false) && table) table->setOpenIndexPath({});
}

void RJTableViewCell::hideUtilityButtons(bool animated) {
  if (animated && scroll_->contentOffset().x() != offsetOf(RJCellState::kClosed)) {
    return scrollTo(RJCellState::kClosed);
  }
  rest(RJCellState::kClosed);
  forgetOpen();
  ask(delegate, &RJTableViewCellDelegate::scrollingToState, *this, state_);
}

void RJTableViewCell::showRightButtons() { rest(RJCellState::kRightOpen); }

bool RJTableViewCell::showUtilityButtons() {
  if (state_ != RJCellState::kClosed || !mayBeginDragging(true)) return false;
  showRightButtons();
  recordOpen();
  ask(delegate, &RJTableViewCellDelegate::scrollingToState, *this, state_);
  return true;
}

// At once.
void RJTableViewCell::rest(RJCellState state) {
  state_ = state;
  scroll_->setContentOffset({offsetOf(state), 0});
  isSettling_ = false;
  press_->setEnabled(state == RJCellState::kClosed);
  tap_->setEnabled(true);
}

void RJTableViewCell::prepareForReuse() {
  TableViewCell::prepareForReuse();
  rest(RJCellState::kClosed);
  forgetOpen();
}

// Touches that don't drag. The scroll view keeps them from the table, so the row is selected from here.

std::optional<IndexPath> RJTableViewCell::indexPath() const {
  const auto table = table_.lock();
  return table ? table->indexPathForCell(this) : std::nullopt;
}

// Only of a picture that does something itself: a mere icon is part of the row.
bool RJTableViewCell::isPictureTouched(const GestureRecognizer& recognizer) {
  const ImageView* picture = imageView();
  return picture->isUserInteractionEnabled() && picture->bounds().contains(recognizer.location(picture));
}

// While a row is open, a tap anywhere only closes it.
bool RJTableViewCell::isLinkTouched(const Touch& touch) const {
  const auto* label = dynamic_cast<const LinkLabel*>(touch.view());
  const auto table = table_.lock();
  return label && table && !table->openIndexPath() && label->linkAt(touch.location(label));
}

void RJTableViewCell::tapped(const GestureRecognizer& tap) {
  const auto table = table_.lock();
  if (!table) return;
  if (table->openIndexPath()) return table->closeOpenCell();
  if (isPictureTouched(tap)) return;
  if (state_ != RJCellState::kClosed) return hideUtilityButtons(true);
  if (table->isEditing()) {
    toggleRow();
  } else {
    selectRow(true);
  }
}

void RJTableViewCell::pressed(const GestureRecognizer& press) {
  const auto table = table_.lock();
  if (!table) return;
  if (table->openIndexPath()) return table->closeOpenCell();
  if (table->isEditing() || isPictureTouched(press)) return;
  const auto path = indexPath();
  if (!path) return;
  if (press.state() == GestureRecognizer::kEnded) {
    selectRow(true);
  } else if (isHighlighted() || isSelected()) {
    table->deselectRow(*path, false);
  } else {
    selectRow(false);
  }
}

void RJTableViewCell::selectRow(bool tells) {
  const auto path = indexPath();
  if (!path || state_ != RJCellState::kClosed) return;
  const auto table = table_.lock();
  table->selectRow(*path, false);
  if (tells) ask(table->delegate(), &TableDelegate::didSelectRow, *table, *path);
}

void RJTableViewCell::toggleRow() {
  const auto path = indexPath();
  if (!path) return;
  const auto table = table_.lock();
  if (!isSelected()) return selectRow(true);
  table->deselectRow(*path, false);
  ask(table->delegate(), &TableDelegate::didDeselectRow, *table, *path);
}
