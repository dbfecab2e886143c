#include "platform/views/lists/table_view.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kHeading = -1;  // in place of a row: the header of a section

bool canBePressed(const View& view) {
  if (view.isHidden() || !view.isUserInteractionEnabled()) return false;
  return !view.pressPlaces().empty() ||
         std::ranges::any_of(view.subviews(), [](const auto& inner) { return canBePressed(*inner); });
}

}  // namespace

TableLayout::Span TableView::spanOf(IndexPath path) const {
  return path.row == kHeading ? layout_.header(path.section) : layout_.row(path);
}

TableLayout::Span TableView::freeSpan() const {
  const QRectF free = bounds().marginsRemoved(contentInset());
  return {free.top(), free.bottom()};
}

// Departments and groups fold by their headers; mere titles are passed over.
bool TableView::isWalked(IndexPath path) {
  if (spanOf(path).height() <= 0) return false;
  if (path.row != kHeading) return true;
  const auto shown = sections_.find(path.section);
  const auto header = shown != sections_.end()
                          ? shown->second.header
                          : ask(tableDelegate_, &TableDelegate::viewForHeader, nullptr, *this, path.section);
  return header && canBePressed(*header);
}

std::optional<IndexPath> TableView::nextWalked(IndexPath path, bool isBack) {
  do {
    if (isBack) {
      if (--path.row < kHeading) {
        if (--path.section < 0) return {};
        path.row = layout_.rowCount(path.section) - 1;
      }
    } else if (++path.row >= layout_.rowCount(path.section)) {
      path = {path.section + 1, kHeading};
      if (path.section >= layout_.sectionCount()) return {};
    }
  } while (!isWalked(path));
  return path;
}

// Where the keys have been, as long as that is in view, else the first or last row that is.
std::optional<IndexPath> TableView::walkedPath(bool atEnd) {
  loadIfNeeded();
  const TableLayout::Span free = freeSpan();
  std::vector<IndexPath> seen = layout_.rowsIn(free);
  for (int section : layout_.sectionsIn(free)) {
    const IndexPath heading{section, kHeading};
    if (layout_.header(section).bottom > free.top && isWalked(heading)) seen.push_back(heading);
  }
  if (seen.empty()) return {};
  std::ranges::sort(seen);
  if (walked_) {  // the last row may have gone
    const int last = layout_.rowCount(walked_->section) - 1;
    const IndexPath path{walked_->section, std::min(walked_->row, last)};
    if (std::ranges::binary_search(seen, path)) return path;
  }
  // What is cut off only if nothing else is there.
  if (atEnd) {
    const auto whole = std::find_if(seen.rbegin(), seen.rend(),
                                    [&](IndexPath path) { return spanOf(path).bottom <= free.bottom; });
    return whole == seen.rend() ? seen.back() : *whole;
  }
  const auto whole = std::ranges::find_if(seen, [&](IndexPath path) { return spanOf(path).top >= free.top; });
  return whole == seen.end() ? seen.front() : *whole;
}

View* TableView::walkedItem() {
  const auto path = walkedPath(false);
  if (!path) return nullptr;
  tile();
  if (path->row != kHeading) return cellForRow(*path).get();
  const auto found = sections_.find(path->section);
  return found == sections_.end() ? nullptr : found->second.header.get();
}

void TableView::enterWalk(bool atEnd, bool mayScroll) {
  walked_ = walkedPath(atEnd);
  if (mayScroll && walked_ && spanOf(*walked_).height() <= freeSpan().height()) revealWalked();
}

const void* TableView::walkedObject() const {
  const auto cell = walked_ ? cells_.find(*walked_) : cells_.end();
  return cell == cells_.end() ? nullptr : cell->second->object_;
}

// Other rows may have come or gone before it. Further away nobody looks: each row would have to be loaded.
void TableView::followWalked(const void* object) {
  if (!object || (layout_.hasRow(*walked_) && objectAt(*walked_) == object)) return;
  const TableLayout::Span seen = visibleSpan();
  const double more = 2 * height();
  for (const IndexPath& path : layout_.rowsIn({seen.top - more, seen.bottom + more})) {
    if (objectAt(path) != object) continue;
    walked_ = path;
    return;
  }
}

void TableView::revealWalked() {
  if (walked_->row == kHeading) {
    scrollRectToVisible(rectOf(spanOf(*walked_)), false);
  } else {
    scrollToRow(*walked_, ScrollPosition::kNone, false);
  }
}

bool TableView::walk(Qt::Key key) {
  const auto from = walkedPath(key == Qt::Key_Up);
  if (!from) return ScrollView::walk(key);
  if (key == Qt::Key_Left || key == Qt::Key_Right) {
    if (open_) {
      closeOpenCell();
      return true;
    }
    const auto cell = key == Qt::Key_Left ? cellForRow(*from) : nullptr;
    return cell && cell->showUtilityButtons();
  }
  // A row that stays open would take the next press.
  if (const auto cell = open_ ? cellForRow(*open_) : nullptr) cell->hideUtilityButtons(false);
  const bool isBack = key == Qt::Key_Up || key == Qt::Key_PageUp || key == Qt::Key_Home;
  const TableLayout::Span free = freeSpan(), now = spanOf(*from);
  const bool isCut = isBack ? now.top < free.top - 1 : now.bottom > free.bottom + 1;
  const bool isToEnd = key == Qt::Key_Home || key == Qt::Key_End;
  if (isToEnd) {
    const QRectF all(QPointF(), contentSize());
    setContentOffset(
        restingOffset(isBack ? all.topLeft() - QPointF(0, contentInset().top()) : all.bottomLeft()));
  } else if (now.height() > free.height() && isCut) {
    return ScrollView::walk(key);  // one reads to its end first
  }
  const bool isPage = key == Qt::Key_PageUp || key == Qt::Key_PageDown;
  const double way = isToEnd ? layout_.bottom() : isPage ? free.height() - now.height() : 0;
  // A page passes over nothing unseen, however high the rows are.
  const auto skips = [&](const TableLayout::Span& row) {
    return isBack ? row.top + free.height() < free.top - 1
                  : std::min(row.top, row.bottom - free.height()) > free.bottom + 1;
  };
  walked_ = from;
  for (auto next = nextWalked(*from, isBack); next; next = nextWalked(*next, isBack)) {
    if (isPage && (isCut || walked_ != from) && skips(spanOf(*next))) break;
    walked_ = next;
    if (std::abs(spanOf(*next).top - now.top) >= way) break;
  }
  if (walked_ == from && !(isPage && isCut)) return false;
  if (isToEnd) return true;
  revealWalked();
  return true;
}
