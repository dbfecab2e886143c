#include "platform/views/lists/table_view.h"

#include "platform/base/log.h"
#include "platform/base/turn.h"
#include "platform/views/lists/cell_layer.h"
#include "platform/views/lists/section_index.h"
#include "platform/views/lists/table_heading.h"
#include "platform/views/motion/animation.h"
#include "platform/views/touches/pan_gesture_recognizer.h"
#include "platform/views/touches/touch.h"
#include "platform/views/touches/touch_dispatcher.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/window_stack.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kUpdateSeconds = 0.3;
constexpr double kIndexWidth = 15;
// Headers and footers that nobody gave a height.
constexpr double kPlainHeading = 28;
constexpr double kGroupedHeading = 38;
constexpr double kGroupedGap = 18;
constexpr double kFirstGroupedGap = 35;
// Whose hand has slipped by so little still waits at the top for what comes.
constexpr double kNearTop = 30;

bool isPressed(const View& view) { return WindowStack::shared().dispatcher().isPressed(view); }

}  // namespace

const QString TableView::kIndexSearch = "{search}";

TableView::TableView(const QRectF& frame, TableStyle style)
    : ScrollView(frame),
      style_(style),
      rows_(std::make_shared<CellLayer>()),
      headings_(std::make_shared<CellLayer>()),
      separatorColor_(palette::hairline()),
      indexColor_(palette::tint()) {
  setBackgroundColor(style == TableStyle::kGrouped ? rgb(239, 239, 244) : Qt::white);
  setAlwaysBounceVertical(true);
  addSubview(rows_);
  addSubview(headings_);
}

TableView::~TableView() = default;

void TableView::setDataSource(std::weak_ptr<TableDataSource> source) {
  source_ = std::move(source);
  setNeedsReloadData();
}

void TableView::setDelegate(std::weak_ptr<TableDelegate> delegate) {
  tableDelegate_ = delegate;
  ScrollView::setDelegate(std::move(delegate));
  setNeedsReloadData();
}

// Heights.

void TableView::loadIfNeeded() {
  if (!isLoaded_) reloadData();
}

void TableView::load() {
  isLoaded_ = true;
  TableLayout layout(header_ ? header_->frame().height() : 0);
  const int count = source_.expired() ? 0 : ask(source_, &TableDataSource::numberOfSections, 1, *this);
  for (int section = 0; section < count; ++section) {
    const double header = headingHeight(section, true);
    const int rows = ask(source_, &TableDataSource::numberOfRows, 0, *this, section);
    if (const auto delegate = tableDelegate_.lock(); delegate && delegate->heightForRow) {
      layout.addSection(header, rowHeights(section, rows), headingHeight(section, false));
    } else {
      layout.addSection(header, rows, rowHeight_, headingHeight(section, false));
    }
  }
  layout_ = std::move(layout);
  layoutDidChange();
}

void TableView::layoutDidChange() {
  placeFixedViews();
  setContentSize({width(), layout_.bottom() + (footer_ ? footer_->frame().height() : 0)});
  setNeedsLayout();
}

std::vector<double> TableView::rowHeights(int section, int count) {
  std::vector<double> heights(size_t(std::max(0, count)), rowHeight_);
  const auto delegate = tableDelegate_.lock();
  if (!delegate || !delegate->heightForRow) return heights;
  for (int row = 0; row < count; ++row) {
    const double height = delegate->heightForRow(*this, {section, row});
    if (height >= 0) heights[size_t(row)] = height;
  }
  return heights;
}

double TableView::headingHeight(int section, bool isHeader) {
  const auto height = isHeader ? &TableDelegate::heightForHeader : &TableDelegate::heightForFooter;
  const double asked = ask(tableDelegate_, height, isHeader ? headerHeight_ : footerHeight_, *this, section);
  if (asked >= 0) return asked;
  const auto title = isHeader ? &TableDataSource::titleForHeader : &TableDataSource::titleForFooter;
  const auto view = isHeader ? &TableDelegate::viewForHeader : &TableDelegate::viewForFooter;
  const auto delegate = tableDelegate_.lock();
  const bool hasHeading =
      (delegate && delegate.get()->*view) || !ask(source_, title, QString(), *this, section).isEmpty();
  if (style_ == TableStyle::kPlain) return hasHeading ? kPlainHeading : 0;
  if (hasHeading) return kGroupedHeading;
  return isHeader && section == 0 && !header_ ? kFirstGroupedGap : kGroupedGap;
}

std::vector<int> TableView::rowCounts() const {
  std::vector<int> counts;
  for (int section = 0; section < layout_.sectionCount(); ++section)
    counts.push_back(layout_.rowCount(section));
  return counts;
}

void TableView::sizeDidChange(const QSizeF& old) {
  if (isLoaded_ && old.width() != width()) load();  // texts wrap elsewhere now
  ScrollView::sizeDidChange(old);
}

void TableView::setNeedsReloadData() {
  isLoaded_ = false;
  setNeedsLayout();
}

void TableView::reloadData() {
  changes_ = {};
  selected_.clear();
  highlighted_.reset();
  const void* const walked = walkedObject();
  dropAll();
  load();
  followWalked(walked);
  reloadSectionIndexTitles();
}

void TableView::reloadAfterPrepending(int count, int changed) {
  if (!isLoaded_ || layout_.rowCount(0) < std::max(changed, 1)) return reloadData();
  selected_.clear();
  highlighted_.reset();
  if (walked_) walked_->row += count;
  dropAll();
  layout_.replaceFirstRows(changed, rowHeights(0, count + changed));
  layoutDidChange();
}

void TableView::reloadAfterMoves(const std::function<std::optional<IndexPath>(IndexPath)>& newPath) {
  const TableLayout old = layout_;
  const double offset = contentOffset().y(), top = contentInset().top();
  const bool isRead = isLoaded_ && isReadBelowTop(kNearTop);
  reloadData();
  if (!isRead) return;
  // A row that has changed its place goes alone; the others go together.
  std::optional<double> last;
  for (const IndexPath& path : old.rowsIn({offset + top, offset + height()})) {
    const auto now = newPath(path);
    if (!now || !layout_.hasRow(*now)) continue;
    const double shift = layout_.row(*now).top - old.row(path).top;
    if (last == shift) {
      if (shift != 0) shiftContentOffset(restingOffset({0, offset + shift}) - contentOffset());
      return;
    }
    last = shift;
  }
}

// Whoever is on the way to the top is led there, whatever comes or goes meanwhile.
bool TableView::isReadBelowTop(double distance) const {
  return std::min(contentOffset().y(), destination().y()) + contentInset().top() > distance;
}

void TableView::dropAll() {
  const auto cells = std::exchange(cells_, {});
  // The first cell is to show the first row again: it changes least.
  for (auto cell = cells.rbegin(); cell != cells.rend(); ++cell) recycle(cell->first, cell->second);
  for (const auto& [section, heading] : std::exchange(sections_, {})) removeHeading(heading);
}

// One that is pressed stays unseen until it is let go: a list that is loaded anew takes no click away.
void TableView::removeHeading(const Heading& heading) {
  for (const auto& view : {heading.header, heading.footer}) {
    if (!view) continue;
    view->setHidden(isPressed(*view));
    if (!view->isHidden()) view->removeFromSuperview();
  }
}

// Cells.

void TableView::layoutSubviews() {
  ScrollView::layoutSubviews();
  loadIfNeeded();
  placeFixedViews();
  tile();
}

void TableView::tile() {
  if (isTiling_ || !isLoaded_) return;
  isTiling_ = true;
  withoutAnimation([this] {
    const std::vector<IndexPath> wanted = layout_.rowsIn(visibleSpan());
    if (moving_ == 0) {
      for (auto it = cells_.begin(); it != cells_.end();) {
        const auto [path, cell] = *it;
        // An editor keeps its cell, or typing would end when the row is scrolled away.
        const bool stays = std::ranges::binary_search(wanted, path) || cell->findFirstResponder();
        it = stays ? std::next(it) : cells_.erase(it);
        if (stays) {
          cell->setFrame(rectOf(layout_.row(path)));
        } else {
          recycle(path, cell);
        }
      }
    }
    // What a waiting cell has shown comes first, or another row would take that cell.
    for (const bool isKnown : {true, false}) {
      for (const IndexPath& path : wanted) {
        if (cells_.contains(path) || !layout_.hasRow(path)) continue;
        if (!isKnown || pool_.has(hasShown(objectAt(path)))) makeCell(path);
      }
    }
    tileHeadings();
  });
  isTiling_ = false;
}

const void* TableView::objectAt(IndexPath path) {
  return ask(source_, &TableDataSource::objectForRow, nullptr, *this, path);
}

ReusePool<TableViewCell>::Test TableView::hasShown(const void* object) {
  return [object](const auto& cell) { return object && cell->object_ == object; };
}

std::shared_ptr<TableViewCell> TableView::dequeueReusableCell(const QString& identifier) {
  auto cell = pool_.take(identifier, hasShown(wanted_));
  if (cell) cell->setNeedsLayout();  // its new texts may be longer
  return cell;
}

std::shared_ptr<TableViewCell> TableView::makeCell(IndexPath path) {
  wanted_ = objectAt(path);
  auto cell = ask(source_, &TableDataSource::cellForRow, nullptr, *this, path);
  // The row still takes its place when its data could not be shown.
  if (!cell) cell = std::make_shared<TableViewCell>();
  if (std::exchange(cell->object_, wanted_) != wanted_) cell->forgetPresses();
  wanted_ = nullptr;
  pool_.forget(cell);
  cells_[path] = cell;
  cell->setFrame(rectOf(layout_.row(path)));
  cell->setHidden(false);
  dress(*cell, path);
  if (cell->superview() != rows_.get()) rows_->addSubview(cell);
  ask(tableDelegate_, &TableDelegate::willDisplayCell, *this, *cell, path);
  return cell;
}

void TableView::recycle(IndexPath path, const std::shared_ptr<TableViewCell>& cell) {
  // An open row that goes out of sight closes, or the table would wait for it with all clicks.
  if (open_) cell->hideUtilityButtons(false);
  pool_.put(cell);
  ask(tableDelegate_, &TableDelegate::didEndDisplayingCell, *this, *cell, path);
}

void TableView::dress(TableViewCell& cell, IndexPath path) {
  if (const auto delegate = tableDelegate_.lock(); delegate && delegate->indentationLevelForRow) {
    cell.setIndentationLevel(delegate->indentationLevelForRow(*this, path));
  }
  const bool isMarked = isEditing_ && editingStyle(path) == EditingStyle::kMark;
  if (cell.isEditing() != isMarked) cell.setEditing(isMarked, false);
  if (cell.isHighlighted()) cell.setHighlighted(false, false);
  const bool isSelected = selected_.contains(path);
  if (cell.isSelected() != isSelected) cell.setSelected(isSelected, false);
  drawLines(cell, path);
}

void TableView::drawLines(TableViewCell& cell, IndexPath path) {
  const bool isGrouped = style_ == TableStyle::kGrouped;
  cell.setLines({.style = separatorStyle_,
                 .color = separatorColor_,
                 .inset = separatorInset_,
                 .hasTopLine = isGrouped && path.row == 0,
                 .isLast = isGrouped && path.row == layout_.rowCount(path.section) - 1});
}

// Headings.

std::shared_ptr<View> TableView::makeHeading(int section, bool isHeader) {
  const auto span = isHeader ? layout_.header(section) : layout_.footer(section);
  if (span.height() <= 0) return nullptr;
  const auto make = isHeader ? &TableDelegate::viewForHeader : &TableDelegate::viewForFooter;
  auto view = ask(tableDelegate_, make, nullptr, *this, section);
  if (!view) {
    const auto title = isHeader ? &TableDataSource::titleForHeader : &TableDataSource::titleForFooter;
    const QString text = ask(source_, title, QString(), *this, section);
    if (text.isEmpty()) return nullptr;
    view = TableHeading::make(text, style_ == TableStyle::kGrouped, isHeader);
  }
  view->setHidden(false);  // it may be one that is pressed, and the same as before
  headings_->addSubview(view);
  return view;
}

void TableView::tileHeadings() {
  const auto& shown = headings_->subviews();
  for (size_t i = shown.size(); i-- > 0;) {
    if (shown[i]->isHidden() && !isPressed(*shown[i])) shown[i]->removeFromSuperview();
  }
  const std::vector<int> wanted = layout_.sectionsIn(visibleSpan());
  if (moving_ == 0) {
    for (auto it = sections_.begin(); it != sections_.end();) {
      if (std::ranges::binary_search(wanted, it->first)) {
        ++it;
      } else {
        removeHeading(it->second);
        it = sections_.erase(it);
      }
    }
  }
  for (int section : wanted) {
    if (sections_.contains(section)) continue;
    sections_[section] = {makeHeading(section, true), makeHeading(section, false)};
    placeHeading(section, sections_[section]);
  }
  if (moving_ == 0) {
    for (const auto& [section, heading] : sections_) placeHeading(section, heading);
  }
}

void TableView::placeHeading(int section, const Heading& heading) {
  TableLayout::Span header = layout_.header(section), footer = layout_.footer(section);
  if (style_ == TableStyle::kPlain) {
    // The header of the section that is being read stays at the top until the next one pushes it out.
    const double top = std::clamp(bounds().top() + contentInset().top(), header.top,
                                  std::max(header.top, footer.top - header.height()));
    header = {top, top + header.height()};
    const double bottom = std::clamp(bounds().bottom() - contentInset().bottom(),
                                     std::min(header.bottom + footer.height(), footer.bottom), footer.bottom);
    footer = {bottom - footer.height(), bottom};
  }
  if (heading.header) heading.header->setFrame(rectOf(header));
  if (heading.footer) heading.footer->setFrame(rectOf(footer));
}

void TableView::placeFixedViews() {
  withoutAnimation([this] {
    const QRectF content(0, 0, width(), std::max(layout_.bottom(), height()));
    rows_->setFrame(content);
    headings_->setFrame(content);
    if (header_) header_->setFrame({0, 0, width(), header_->frame().height()});
    if (footer_) footer_->setFrame({0, layout_.bottom(), width(), footer_->frame().height()});
    if (background_) background_->setFrame(bounds());
    if (index_) {
      index_->setFrame({bounds().right() - kIndexWidth, bounds().top() + contentInset().top(), kIndexWidth,
                        height() - contentInset().top() - contentInset().bottom()});
    }
  });
}

void TableView::setTableHeaderView(std::shared_ptr<View> view) {
  if (header_ && header_ != view) header_->removeFromSuperview();
  header_ = std::move(view);
  if (header_ && header_->superview() != this) insertAbove(header_, rows_.get());
  if (isLoaded_ && updating_ == 0) load();
}

void TableView::setTableFooterView(std::shared_ptr<View> view) {
  if (footer_ && footer_ != view) footer_->removeFromSuperview();
  footer_ = std::move(view);
  if (footer_ && footer_->superview() != this) insertAbove(footer_, rows_.get());
  if (isLoaded_ && updating_ == 0) load();
}

void TableView::setBackgroundView(std::shared_ptr<View> view) {
  if (background_) background_->removeFromSuperview();
  background_ = std::move(view);
  if (background_) insertSubview(background_, 0);
  placeFixedViews();
}

void TableView::setRowHeight(double height) {
  rowHeight_ = height;
  if (isLoaded_) load();
}

void TableView::setSectionHeaderHeight(double height) {
  headerHeight_ = height;
  if (isLoaded_) load();
}

void TableView::setSectionFooterHeight(double height) {
  footerHeight_ = height;
  if (isLoaded_) load();
}

void TableView::setSeparatorStyle(SeparatorStyle style) {
  separatorStyle_ = style;
  for (const auto& [path, cell] : cells_) drawLines(*cell, path);
}

void TableView::setSeparatorColor(const QColor& color) {
  separatorColor_ = color;
  for (const auto& [path, cell] : cells_) drawLines(*cell, path);
}

void TableView::setSeparatorInset(double left) {
  separatorInset_ = left;
  for (const auto& [path, cell] : cells_) drawLines(*cell, path);
}

// Questions.

int TableView::numberOfSections() {
  loadIfNeeded();
  return layout_.sectionCount();
}

int TableView::numberOfRows(int section) {
  loadIfNeeded();
  return layout_.rowCount(section);
}

std::shared_ptr<TableViewCell> TableView::cellForRow(IndexPath path) {
  loadIfNeeded();
  tile();
  const auto found = cells_.find(path);
  return found == cells_.end() ? nullptr : found->second;
}

std::vector<IndexPath> TableView::indexPathsForVisibleRows() {
  loadIfNeeded();
  return layout_.rowsIn(visibleSpan());
}

std::vector<std::shared_ptr<TableViewCell>> TableView::visibleCells() {
  std::vector<std::shared_ptr<TableViewCell>> cells;
  for (const IndexPath& path : indexPathsForVisibleRows()) {
    if (auto cell = cellForRow(path)) cells.push_back(cell);
  }
  return cells;
}

std::optional<IndexPath> TableView::indexPathForCell(const TableViewCell* cell) const {
  for (const auto& [path, shown] : cells_) {
    if (shown.get() == cell) return path;
  }
  return {};
}

std::optional<IndexPath> TableView::indexPathForRowAtPoint(const QPointF& point) {
  loadIfNeeded();
  return layout_.rowAt(point.y());
}

QRectF TableView::rectForRow(IndexPath path) {
  loadIfNeeded();
  return layout_.hasRow(path) ? rectOf(layout_.row(path)) : QRectF();
}

QRectF TableView::rectForSection(int section) {
  return section >= 0 && section < numberOfSections() ? rectOf(layout_.section(section)) : QRectF();
}

void TableView::scrollToRow(IndexPath path, ScrollPosition position, bool animated) {
  loadIfNeeded();
  if (!layout_.hasRow(path)) return;
  TableLayout::Span row = layout_.row(path);
  if (style_ == TableStyle::kPlain)
    row.top -= layout_.header(path.section).height();  // it floats above the row
  const double top = bounds().top() + contentInset().top();
  const double bottom = bounds().bottom() - contentInset().bottom();
  double shift = 0;
  switch (position) {
    case ScrollPosition::kNone:
      shift = row.top < top ? row.top - top : std::max(0.0, std::min(row.bottom - bottom, row.top - top));
      break;
    case ScrollPosition::kTop:
      shift = row.top - top;
      break;
    case ScrollPosition::kMiddle:
      shift = (row.top + row.bottom) / 2 - (top + bottom) / 2;
      break;
    case ScrollPosition::kBottom:
      shift = row.bottom - bottom;
      break;
  }
  const QPointF target = restingOffset(contentOffset() + QPointF(0, shift));
  if (target != contentOffset()) setContentOffset(target, animated);
}

// Changes.

void TableView::endUpdates() {
  if (updating_ == 0 || --updating_ > 0) return;
  const TableChanges changes = std::exchange(changes_, {});
  if (!isLoaded_) return;
  const std::vector<int> before = rowCounts();
  const TableLayout old = layout_;
  const double offset = contentOffset().y();
  const bool isRead = isReadBelowTop(0);
  isTiling_ = true;  // places and cells don't agree until the end
  load();
  if (changes.lead(before, rowCounts())) {
    const double shift = isRead ? anchorShift(changes, old, offset) : 0;
    // What stood at an end may have moved: nobody is led past the first or the last row for that.
    const double top = -contentInset().top();
    const double end = restingOffset({0, contentSize().height()}).y();
    if (shift != 0)
      shiftContentOffset({0, std::clamp(offset + shift, top, std::max(offset, end)) - contentOffset().y()});
    applyChanges(changes, old, contentOffset().y() - offset);
    isTiling_ = false;
  } else {
    isTiling_ = false;
    logWarning("A table was told of other changes than its data source shows; it is loaded anew");
    reloadData();
  }
}

// How far the content has moved under the rows that are being read because of changes above them. Rows that
// went from among the visible ones are seen to go.
double TableView::anchorShift(const TableChanges& changes, const TableLayout& old, double offset) const {
  const double fromTop = offset + contentInset().top();
  double gone = 0;
  for (const IndexPath& path : old.rowsIn({fromTop, offset + height()})) {
    const auto now = changes.newPath(path);
    if (now && !changes.isMoved(path)) {
      const double shift = layout_.row(*now).top - old.row(path).top + gone;
      return fromTop > kNearTop ? shift : std::min(0.0, shift);  // what comes there is to be seen
    }
    gone += old.row(path).height();
  }
  return 0;
}

void TableView::applyChanges(const TableChanges& changes, const TableLayout& old, double scrolled) {
  std::set<IndexPath> selected;
  for (const IndexPath& path : selected_) {
    if (const auto now = changes.newPath(path)) selected.insert(*now);
  }
  selected_ = std::move(selected);
  if (highlighted_) highlighted_ = changes.newPath(*highlighted_);
  if (open_) open_ = changes.newPath(*open_);
  if (const auto now = walked_ && walked_->row >= 0 ? changes.newPath(*walked_) : std::nullopt) walked_ = now;

  // Everything starts where it was on the screen.
  ++moving_;
  std::vector<std::pair<IndexPath, std::shared_ptr<TableViewCell>>> leaving;
  std::vector<std::shared_ptr<View>> leavingHeadings;
  withoutAnimation([&] {
    for (const auto& [path, cell] : std::exchange(cells_, {})) {
      cell->setFrame(cell->frame().translated(0, scrolled));
      const auto now = changes.newPath(path);
      // While changes come faster than rows move, nothing else takes away what went out of sight by the last.
      const bool isSeen =
          now && (bounds().intersects(cell->frame()) || bounds().intersects(rectOf(layout_.row(*now))) ||
                  cell->findFirstResponder());
      if (isSeen && !changes.leaving(path)) {
        cells_[*now] = cell;
      } else {
        rows_->sendSubviewToBack(cell.get());
        leaving.emplace_back(path, cell);
      }
    }
    for (const auto& [section, heading] : std::exchange(sections_, {})) {
      const auto now = changes.newSection(section);
      for (const auto& view : {heading.header, heading.footer}) {
        if (!view) continue;
        view->setFrame(view->frame().translated(0, scrolled));
        if (!now) leavingHeadings.push_back(view);
      }
      if (now) sections_[*now] = heading;
    }
    // What comes from far away would be out of sight for most of its way, and while many come, so would all.
    const QRectF near = bounds().adjusted(0, -height(), 0, height());
    for (const IndexPath& path : layout_.rowsIn(visibleSpan())) {
      if (const auto known = cells_.find(path); known != cells_.end()) {
        const auto& cell = known->second;  // maybe still on its way out of sight
        if (!near.intersects(cell->frame())) cell->setFrame(rectOf(layout_.row(path)));
        continue;
      }
      const auto cell = makeCell(path);
      const auto before = changes.oldPath(path);
      const QRectF from = before ? rectOf(old.row(*before)).translated(0, scrolled) : QRectF();
      if (near.intersects(from)) cell->setFrame(from);
      if (changes.coming(path).value_or(RowAnimation::kNone) != RowAnimation::kNone) {
        cell->setAlpha(0);
        rows_->sendSubviewToBack(cell.get());
      }
    }
    tileHeadings();
  });

  const auto arrange = [&] {
    for (const auto& [path, cell] : cells_) {
      cell->setFrame(rectOf(layout_.row(path)));
      cell->setAlpha(1);
      drawLines(*cell, path);
    }
    for (const auto& [section, heading] : sections_) placeHeading(section, heading);
    for (const auto& [path, cell] : leaving) cell->setAlpha(0);
    for (const auto& view : leavingHeadings) view->setAlpha(0);
  };
  const auto finish = [this, leaving, leavingHeadings] {
    --moving_;
    withoutAnimation([&] {
      for (const auto& [path, cell] : leaving) {
        cell->setAlpha(1);
        recycle(path, cell);
      }
      for (const auto& view : leavingHeadings) view->removeFromSuperview();
    });
    setNeedsLayout();
  };
  if (changes.isStill() || !window()) {
    withoutAnimation(arrange);
    finish();
    return;
  }
  animate({kUpdateSeconds}, arrange, [finish, table = weak(this)](bool) {
    if (const auto kept = table.lock()) finish();
  });
}

void TableView::insertRows(const std::vector<IndexPath>& paths, RowAnimation animation) {
  change([&] {
    for (const IndexPath& path : paths) changes_.insertRow(path, animation);
  });
}

void TableView::deleteRows(const std::vector<IndexPath>& paths, RowAnimation animation) {
  change([&] {
    for (const IndexPath& path : paths) changes_.deleteRow(path, animation);
  });
}

void TableView::reloadRows(const std::vector<IndexPath>& paths, RowAnimation animation) {
  change([&] {
    for (const IndexPath& path : paths) changes_.reloadRow(path, animation);
  });
}

void TableView::moveRow(IndexPath from, IndexPath to) {
  change([&] { changes_.moveRow(from, to); });
}

void TableView::insertSections(const std::vector<int>& sections, RowAnimation animation) {
  change([&] {
    for (int section : sections) changes_.insertSection(section, animation);
  });
}

void TableView::deleteSections(const std::vector<int>& sections, RowAnimation animation) {
  change([&] {
    for (int section : sections) changes_.deleteSection(section, animation);
  });
}

void TableView::change(const std::function<void()>& note) {
  beginUpdates();
  note();
  endUpdates();
}

// Selection.

void TableView::selectRow(IndexPath path, bool animated, ScrollPosition position) {
  loadIfNeeded();
  if (!layout_.hasRow(path)) return;
  if (!selectsMany(path)) {
    for (const IndexPath& other : indexPathsForSelectedRows()) {
      if (other != path) deselectRow(other, animated);
    }
  }
  selected_.insert(path);
  walked_ = path;
  if (const auto cell = cells_.find(path); cell != cells_.end()) cell->second->setSelected(true, animated);
  if (position != ScrollPosition::kNone) scrollToRow(path, position, animated);
}

void TableView::deselectRow(IndexPath path, bool animated) {
  selected_.erase(path);
  if (const auto cell = cells_.find(path); cell != cells_.end()) cell->second->setSelected(false, animated);
}

std::optional<IndexPath> TableView::indexPathForSelectedRow() const {
  return selected_.empty() ? std::nullopt : std::optional(*selected_.begin());
}

EditingStyle TableView::editingStyle(IndexPath path) {
  if (!ask(source_, &TableDataSource::canEditRow, true, *this, path)) return EditingStyle::kNone;
  return ask(tableDelegate_, &TableDelegate::editingStyleForRow,
             allowsMultipleInEditing_ ? EditingStyle::kMark : EditingStyle::kNone, *this, path);
}

bool TableView::selectsMany(IndexPath path) {
  return isEditing_ && editingStyle(path) == EditingStyle::kMark;
}

void TableView::setEditing(bool editing, bool animated) {
  if (isEditing_ == editing) return;
  isEditing_ = editing;
  for (const IndexPath& path : indexPathsForSelectedRows()) deselectRow(path, false);
  for (const auto& [path, cell] : std::map(cells_)) {
    const bool isMarked = editing && editingStyle(path) == EditingStyle::kMark;
    if (cell->isEditing() != isMarked) cell->setEditing(isMarked, animated);
  }
}

void TableView::highlight(std::optional<IndexPath> path) {
  if (highlighted_ == path) return;
  const auto show = [this](const std::optional<IndexPath>& row, bool highlighted) {
    const auto cell = row ? cells_.find(*row) : cells_.end();
    if (cell != cells_.end()) cell->second->setHighlighted(highlighted, false);
  };
  show(std::exchange(highlighted_, path), false);
  show(path, true);
}

void TableView::touchesBegan(Touch& touch) {
  ScrollView::touchesBegan(touch);
  if (!allowsSelection_) return;
  for (View* view = touch.view(); view && view != this; view = view->superview()) {
    const auto cell = dynamic_cast<TableViewCell*>(view);
    const auto path = cell ? indexPathForCell(cell) : std::nullopt;
    if (!path) continue;
    if (!isEditing_ || selectsMany(*path)) highlight(path);
    return;
  }
}

void TableView::touchesEnded(Touch& touch) {
  ScrollView::touchesEnded(touch);
  if (!highlighted_) return;
  const IndexPath path = *highlighted_;
  const auto kept = ref(this);
  const bool wasSelected = selected_.contains(path) && selectsMany(path);
  std::vector<IndexPath> given;  // the rows that lose their selection to this one
  if (wasSelected) {
    deselectRow(path, false);
  } else {
    given = selectsMany(path) ? given : indexPathsForSelectedRows();
    selectRow(path, false);
  }
  highlight({});
  for (const IndexPath& other : given) {
    if (other != path) ask(tableDelegate_, &TableDelegate::didDeselectRow, *this, other);
  }
  if (wasSelected) return ask(tableDelegate_, &TableDelegate::didDeselectRow, *this, path);
  const auto answering = tableDelegate_.lock();
  if (!answering || !answering->didSelectRow) return;
  const Turn turn(answering->didSelectRow.target_type());
  answering->didSelectRow(*this, path);
}

void TableView::touchesCancelled(Touch& touch) {
  ScrollView::touchesCancelled(touch);
  highlight({});
}

// The open row.

void TableView::closeOpenCell() {
  if (!open_) return;
  if (const auto cell = cellForRow(*open_)) cell->hideUtilityButtons(true);
}

bool TableView::gestureRecognizerShouldBegin(GestureRecognizer& recognizer) {
  const bool isPan = &recognizer == panGestureRecognizer().get();
  if (isPan && index_ && index_->frame().contains(recognizer.location(this))) return false;
  if (!ScrollView::gestureRecognizerShouldBegin(recognizer)) return false;
  if (!open_) return true;
  closeOpenCell();
  return false;
}

// The section index.

void TableView::reloadSectionIndexTitles() {
  const QStringList titles = ask(source_, &TableDataSource::sectionIndexTitles, QStringList(), *this);
  if (titles.isEmpty()) {
    if (index_) index_->removeFromSuperview();
    index_.reset();
    return;
  }
  if (!index_) {
    index_ = std::make_shared<SectionIndex>();
    index_->setTakesEveryClick(true);
    index_->didChoose = [this](int index) { jumpToIndexTitle(index); };
    addSubview(index_);
  }
  index_->setTitles(titles);
  index_->setColors(indexColor_, indexBackground_);
  placeFixedViews();
}

void TableView::setSectionIndexColor(const QColor& color) {
  indexColor_ = color;
  if (index_) index_->setColors(indexColor_, indexBackground_);
}

void TableView::setSectionIndexBackgroundColor(const QColor& color) {
  indexBackground_ = color;
  if (index_) index_->setColors(indexColor_, indexBackground_);
}

void TableView::jumpToIndexTitle(int index) {
  const QString title = index_->titles().at(index);
  const auto section =
      ask(source_, &TableDataSource::sectionForIndexTitle, std::optional(index), *this, title, index);
  if (!section || *section < 0 || *section >= numberOfSections()) return;
  setContentOffset(
      restingOffset({contentOffset().x(), layout_.section(*section).top - contentInset().top()}));
}
