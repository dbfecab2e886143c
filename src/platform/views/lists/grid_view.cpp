#include "platform/views/lists/grid_view.h"

#include "platform/base/log.h"
#include "platform/views/lists/cell_layer.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/touch.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kGridUpdateSeconds = 0.3;
constexpr double kRoundingError = 1e-6;

}  // namespace

GridView::GridView(const QRectF& frame, Qt::Orientation scrolling)
    : ScrollView(frame), scrolling_(scrolling), layer_(std::make_shared<CellLayer>()) {
  addSubview(layer_);
}

GridView::~GridView() = default;

void GridView::setDataSource(std::weak_ptr<GridDataSource> source) {
  source_ = std::move(source);
  isLoaded_ = false;
  setNeedsLayout();
}

void GridView::setDelegate(std::weak_ptr<GridDelegate> delegate) {
  gridDelegate_ = delegate;
  ScrollView::setDelegate(std::move(delegate));
}

void GridView::setItemSize(const QSizeF& size) {
  itemSize_ = size;
  measure();
}

void GridView::setItemSpacing(double spacing) {
  itemSpacing_ = spacing;
  measure();
}

void GridView::setLineSpacing(double spacing) {
  lineSpacing_ = spacing;
  measure();
}

void GridView::setItemInset(const QMarginsF& inset) {
  inset_ = inset;
  measure();
}

void GridView::sizeDidChange(const QSizeF& old) {
  measure();
  ScrollView::sizeDidChange(old);
}

// Places. Along a line, and from line to line.

int GridView::itemsInLine() const {
  const QSizeF room = bounds().marginsRemoved(inset_).size();
  const double length = isVertical() ? room.width() : room.height();
  const double item = isVertical() ? itemSize_.width() : itemSize_.height();
  if (item + itemSpacing_ <= 0) return 1;
  return std::max(1, int((length + itemSpacing_) / (item + itemSpacing_) + kRoundingError));
}

QRectF GridView::rectForItem(int item) const {
  const int perLine = itemsInLine();
  const QSizeF room = bounds().marginsRemoved(inset_).size();
  const double length = isVertical() ? room.width() : room.height();
  const double along = isVertical() ? itemSize_.width() : itemSize_.height();
  const double across = isVertical() ? itemSize_.height() : itemSize_.width();
  const double gap = perLine > 1 ? (length - along * perLine) / (perLine - 1) : 0;
  const double place = (item % perLine) * (along + gap);
  const double line = (item / perLine) * (across + lineSpacing_);
  const QPointF corner = isVertical() ? QPointF(place, line) : QPointF(line, place);
  return {corner + QPointF(inset_.left(), inset_.top()), itemSize_};
}

void GridView::measure() {
  const int lines = (count_ + itemsInLine() - 1) / itemsInLine();
  const double across = isVertical() ? itemSize_.height() : itemSize_.width();
  const double extent = lines * across + std::max(0, lines - 1) * lineSpacing_;
  const QSizeF content = isVertical() ? QSizeF(width(), extent + inset_.top() + inset_.bottom())
                                      : QSizeF(extent + inset_.left() + inset_.right(), height());
  withoutAnimation([&] { layer_->setFrame({QPointF(), content.expandedTo(bounds().size())}); });
  setContentSize(content);
  setNeedsLayout();
}

std::vector<int> GridView::visibleItems() {
  const int count = numberOfItems();
  const double across = (isVertical() ? itemSize_.height() : itemSize_.width()) + lineSpacing_;
  const double start = isVertical() ? bounds().top() - inset_.top() : bounds().left() - inset_.left();
  const double length = isVertical() ? height() : width();
  std::vector<int> items;
  if (across <= 0) return items;
  const int first = std::max(0, int(std::floor(start / across))) * itemsInLine();
  const int end = std::min(count, int(std::ceil((start + length) / across)) * itemsInLine());
  for (int item = first; item < end; ++item) {
    if (rectForItem(item).intersects(bounds())) items.push_back(item);
  }
  return items;
}

// Cells.

int GridView::numberOfItems() {
  if (!isLoaded_) reloadData();
  return count_;
}

void GridView::reloadData() {
  isLoaded_ = true;
  changes_ = {};
  selected_.clear();
  highlighted_.reset();
  const auto cells = std::exchange(cells_, {});
  for (auto cell = cells.rbegin(); cell != cells.rend(); ++cell) recycle(cell->first, cell->second);
  count_ = std::max(0, ask(source_, &GridDataSource::numberOfItems, 0, *this));
  measure();
}

void GridView::layoutSubviews() {
  ScrollView::layoutSubviews();
  tile();
}

void GridView::tile() {
  if (isTiling_) return;
  isTiling_ = true;
  withoutAnimation([this] {
    const std::vector<int> wanted = visibleItems();
    if (moving_ == 0) {
      for (auto it = cells_.begin(); it != cells_.end();) {
        const auto [item, cell] = *it;
        const bool stays = std::ranges::binary_search(wanted, item);
        it = stays ? std::next(it) : cells_.erase(it);
        if (stays) {
          cell->setFrame(rectForItem(item));
        } else {
          recycle(item, cell);
        }
      }
    }
    for (int item : wanted) {
      if (!cells_.contains(item) && item < count_) makeCell(item);
    }
  });
  isTiling_ = false;
}

std::shared_ptr<GridCell> GridView::makeCell(int item) {
  auto cell = ask(source_, &GridDataSource::cellForItem, nullptr, *this, item);
  if (!cell) cell = std::make_shared<GridCell>();
  pool_.forget(cell);
  cells_[item] = cell;
  cell->setFrame(rectForItem(item));
  cell->setHidden(false);
  if (cell->isHighlighted()) cell->setHighlighted(false);
  if (cell->isSelected() != selected_.contains(item)) cell->setSelected(selected_.contains(item));
  if (cell->superview() != layer_.get()) layer_->addSubview(cell);
  ask(gridDelegate_, &GridDelegate::willDisplayCell, *this, *cell, item);
  return cell;
}

void GridView::recycle(int item, const std::shared_ptr<GridCell>& cell) {
  pool_.put(cell);
  ask(gridDelegate_, &GridDelegate::didEndDisplayingCell, *this, *cell, item);
}

std::shared_ptr<GridCell> GridView::cellForItem(int item) {
  tile();
  const auto found = cells_.find(item);
  return found == cells_.end() ? nullptr : found->second;
}

std::optional<int> GridView::itemForCell(const GridCell* cell) const {
  for (const auto& [item, shown] : cells_) {
    if (shown.get() == cell) return item;
  }
  return {};
}

void GridView::scrollToItem(int item, ScrollPosition position, bool animated) {
  if (item < 0 || item >= numberOfItems()) return;
  const QRectF rect = rectForItem(item);
  if (position == ScrollPosition::kNone) return scrollRectToVisible(rect, animated);
  const QRectF view = bounds().marginsRemoved(contentInset());
  const QPointF shift = position == ScrollPosition::kTop      ? rect.topLeft() - view.topLeft()
                        : position == ScrollPosition::kMiddle ? rect.center() - view.center()
                                                              : rect.bottomRight() - view.bottomRight();
  const QPointF target =
      restingOffset(contentOffset() + (isVertical() ? QPointF(0, shift.y()) : QPointF(shift.x(), 0)));
  if (target != contentOffset()) setContentOffset(target, animated);
}

// Changes.

void GridView::change(const std::function<void()>& note) {
  beginUpdates();
  note();
  endUpdates();
}

void GridView::insertItems(const std::vector<int>& items) {
  change([&] {
    for (int item : items) changes_.insertRow({0, item}, RowAnimation::kFade);
  });
}

void GridView::deleteItems(const std::vector<int>& items) {
  change([&] {
    for (int item : items) changes_.deleteRow({0, item}, RowAnimation::kFade);
  });
}

void GridView::moveItem(int from, int to) {
  change([&] { changes_.moveRow({0, from}, {0, to}); });
}

void GridView::changeItems(const QStringList& before, const QStringList& now) {
  const auto missingIn = [](const QStringList& others, const QStringList& items) {
    const QSet<QString> known(others.begin(), others.end());
    std::vector<int> missing;
    for (int item = 0; item < int(items.size()); ++item) {
      if (!known.contains(items[item])) missing.push_back(item);
    }
    return missing;
  };
  change([&] {
    deleteItems(missingIn(now, before));
    insertItems(missingIn(before, now));
  });
}

void GridView::endUpdates() {
  if (updating_ == 0 || --updating_ > 0) return;
  const TableChanges changes = std::exchange(changes_, {});
  if (!isLoaded_) return;
  const int before =
      std::exchange(count_, std::max(0, ask(source_, &GridDataSource::numberOfItems, 0, *this)));
  if (!changes.lead({before}, {count_})) {
    logWarning("A grid was told of other changes than its data source shows; it is loaded anew");
    return reloadData();
  }
  applyChanges(changes);
}

void GridView::applyChanges(const TableChanges& changes) {
  std::set<int> selected;
  for (int item : selected_) {
    if (const auto now = changes.newPath({0, item})) selected.insert(now->row);
  }
  selected_ = std::move(selected);
  const auto pressed = highlighted_ ? changes.newPath({0, *highlighted_}) : std::nullopt;
  highlighted_ = pressed ? std::optional(pressed->row) : std::nullopt;
  if (const auto now = walked_ ? changes.newPath({0, *walked_}) : std::nullopt) walked_ = now->row;

  std::vector<std::pair<int, std::shared_ptr<GridCell>>> leaving;
  ++moving_;
  for (const auto& [item, cell] : std::exchange(cells_, {})) {
    const auto now = changes.newPath({0, item});
    if (now && !changes.leaving({0, item})) {
      cells_[now->row] = cell;
    } else {
      leaving.emplace_back(item, cell);
    }
  }
  measure();
  withoutAnimation([&] {
    for (int item : visibleItems()) {
      if (cells_.contains(item)) continue;
      const auto cell = makeCell(item);
      if (const auto old = changes.oldPath({0, item})) cell->setFrame(rectForItem(old->row));
      if (changes.coming({0, item})) cell->setAlpha(0);
    }
  });
  const auto finish = [leaving, grid = weak(this)](bool) {
    const auto kept = grid.lock();
    if (!kept) return;
    --kept->moving_;
    for (const auto& [item, cell] : leaving) {
      cell->setAlpha(1);
      kept->recycle(item, cell);
    }
    kept->setNeedsLayout();
  };
  animate(
      {kGridUpdateSeconds},
      [&] {
        for (const auto& [item, cell] : cells_) {
          cell->setFrame(rectForItem(item));
          cell->setAlpha(1);
        }
        for (const auto& [item, cell] : leaving) cell->setAlpha(0);
      },
      finish);
}

// Selection.

void GridView::selectItem(int item) {
  if (item < 0 || item >= numberOfItems()) return;
  for (int other : selectedItems()) {
    if (other != item) deselectItem(other);
  }
  selected_.insert(item);
  walked_ = item;
  if (const auto cell = cells_.find(item); cell != cells_.end()) cell->second->setSelected(true);
}

void GridView::deselectItem(int item) {
  selected_.erase(item);
  if (const auto cell = cells_.find(item); cell != cells_.end()) cell->second->setSelected(false);
}

void GridView::highlight(std::optional<int> item) {
  const auto show = [this](std::optional<int> which, bool highlighted) {
    const auto cell = which ? cells_.find(*which) : cells_.end();
    if (cell != cells_.end()) cell->second->setHighlighted(highlighted);
  };
  show(std::exchange(highlighted_, item), false);
  show(item, true);
}

void GridView::touchesBegan(Touch& touch) {
  ScrollView::touchesBegan(touch);
  for (View* view = touch.view(); view && view != this; view = view->superview()) {
    const auto cell = dynamic_cast<GridCell*>(view);
    if (const auto item = cell ? itemForCell(cell) : std::nullopt) return highlight(item);
  }
}

void GridView::touchesEnded(Touch& touch) {
  ScrollView::touchesEnded(touch);
  if (!highlighted_) return;
  const int item = *highlighted_;
  highlight({});
  selectItem(item);
  ask(gridDelegate_, &GridDelegate::didSelectItem, *this, item);
}

void GridView::touchesCancelled(Touch& touch) {
  ScrollView::touchesCancelled(touch);
  highlight({});
}

// The keys.

std::optional<int> GridView::walkedPlace(bool atEnd) {
  std::vector<int> seen = visibleItems();
  if (seen.empty()) return {};
  const int now = std::min(walked_.value_or(-1), count_ - 1);  // the last one may have gone
  if (std::ranges::binary_search(seen, now)) return now;
  if (atEnd) std::ranges::reverse(seen);
  const auto whole =
      std::ranges::find_if(seen, [this](int item) { return bounds().contains(rectForItem(item)); });
  return whole == seen.end() ? seen.front() : *whole;
}

View* GridView::walkedItem() {
  const auto item = walkedPlace(false);
  return item ? cellForItem(*item).get() : nullptr;
}

void GridView::enterWalk(bool atEnd, bool) { walked_ = walkedPlace(atEnd); }

bool GridView::walk(Qt::Key key) {
  const auto from = walkedPlace(false);
  if (!from) return ScrollView::walk(key);
  const int line = itemsInLine();
  const int page = std::max(line, int(visibleItems().size()) / line * line);
  const bool isAlong = isVertical() == (key == Qt::Key_Left || key == Qt::Key_Right);
  const bool isBack =
      key == Qt::Key_Left || key == Qt::Key_Up || key == Qt::Key_PageUp || key == Qt::Key_Home;
  const int way = key == Qt::Key_Home || key == Qt::Key_End          ? count_
                  : key == Qt::Key_PageUp || key == Qt::Key_PageDown ? page
                  : isAlong                                          ? 1
                                                                     : line;
  const int next = *from + (isBack ? -way : way);
  const bool isStep = way <= line && way != count_;
  if (isStep && (next < 0 || next >= count_)) return false;
  walked_ = std::clamp(next, 0, count_ - 1);
  if (walked_ == from) return false;
  scrollToItem(*walked_, ScrollPosition::kNone, false);
  return true;
}
