#include "ui_kit/lists/fetched_results_table_data_source.h"

#include "platform/base/delegate.h"
#include "ui_kit/cells/cell_look.h"

std::shared_ptr<FetchedResultsTableDataSource> FetchedResultsTableDataSource::withTableView(
    TableView& table, const Frcs& frcs) {
  auto source = std::make_shared<FetchedResultsTableDataSource>();
  source->setup(table, frcs);
  return source;
}

FetchedResultsTableDataSource::FetchedResultsTableDataSource() {
  source_.numberOfSections = [this](TableView& table) { return countSections(table); };
  source_.numberOfRows = [this](TableView& table, int section) { return countRows(table, section); };
  source_.titleForHeader = [this](TableView&, int section) {
    const auto frc = frcAtIndexPath({section, 0});
    return frc ? frc->sections()[realIndexPathAtIndexPath({section, 0}).section].title : QString();
  };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = configureCell(table.dequeueReusableCell(cellIdentifier), path);
    if (cell) cells::showThemeSelection(*cell);
    return cell;
  };
  source_.objectForRow = [this](TableView&, IndexPath path) { return itemAtIndexPath(path); };
  events_.didSelectRow = [this](TableView&, IndexPath path) {
    if (didSelectCellBlock) didSelectCellBlock(path);
  };
  events_.viewForHeader = [this](TableView&, int section) {
    return viewForHeaderBlock ? viewForHeaderBlock(section) : nullptr;
  };
  events_.heightForHeader = [this](TableView& table, int section) {
    const double height = table.sectionHeaderHeight();
    const bool hasHeader = viewForHeaderBlock || !source_.titleForHeader(table, section).isEmpty();
    return height < 0 && table.style() == TableStyle::kPlain && !hasHeader ? 0 : height;
  };
  forwardScrolling();
}

void FetchedResultsTableDataSource::forwardScrolling() {
  const auto forward = [this]<class... Parameters>(
                           std::function<void(Parameters...)> ScrollDelegate::*event) {
    events_.*event = [this, event](Parameters... parameters) { ask(forwardTarget, event, parameters...); };
  };
  forward(&ScrollDelegate::didScroll);
  forward(&ScrollDelegate::willBeginDragging);
  forward(&ScrollDelegate::willEndDragging);
  forward(&ScrollDelegate::didEndDragging);
  forward(&ScrollDelegate::willBeginDecelerating);
  forward(&ScrollDelegate::didEndDecelerating);
  forward(&ScrollDelegate::didEndScrollingAnimation);
}

void FetchedResultsTableDataSource::setup(TableView& table, const Frcs& frcs) {
  table_ = weak(&table);
  changeFrcs(frcs);
}

void FetchedResultsTableDataSource::changeFrcs(const Frcs& frcs) {
  answers_.clear();  // the former lists tell nobody now
  counted_.clear();
  frcs_ = frcs;
  for (const auto& frc : frcs_) {
    if (frc->delegate.expired()) frc->delegate = answers_.emplace_back(answersFor(*frc));
    if (frc->sections().isEmpty()) frc->fetch();
  }
  if (const auto table = table_.lock()) {
    table->setDataSource(std::shared_ptr<TableDataSource>(shared_from_this(), &source_));
  }
}

std::shared_ptr<LiveResultsDelegate> FetchedResultsTableDataSource::answersFor(LiveList& frc) {
  auto answers = std::make_shared<LiveResultsDelegate>();
  // What is called may drop this object together with its screen.
  answers->willChangeContent = [this, &frc] {
    const auto kept = shared_from_this();
    controllerWillChangeContent(frc);
  };
  answers->didChangeSection = [this, &frc](const SectionChange& change) {
    controllerDidChangeSection(frc, change);
  };
  answers->didChangeObject = [this, &frc](const ListChange& change) {
    controllerDidChangeObject(frc, change);
  };
  answers->didChangeContent = [this, &frc] {
    const auto kept = shared_from_this();
    controllerDidChangeContent(frc);
  };
  return answers;
}

void FetchedResultsTableDataSource::changePredicate(const Predicate& predicate, int index) {
  if (index < 0 || index >= int(frcs_.size())) return;
  frcs_[size_t(index)]->setPredicate(predicate);
  frcs_[size_t(index)]->fetch();
  reloadTableView();
}

void FetchedResultsTableDataSource::reloadTableView() {
  if (const auto table = table_.lock()) table->reloadData();
}

// Sections.

int FetchedResultsTableDataSource::firstSectionOf(const LiveList& frc) const {
  int first = 0;
  for (const auto& other : frcs_) {
    if (other.get() == &frc) break;
    first += int(other->sections().size());
  }
  return first;
}

std::shared_ptr<LiveList> FetchedResultsTableDataSource::frcAtIndexPath(IndexPath path) const {
  int end = 0;
  for (const auto& frc : frcs_) {
    end += int(frc->sections().size());
    if (path.section >= 0 && path.section < end) return frc;
  }
  return nullptr;
}

IndexPath FetchedResultsTableDataSource::realIndexPathAtIndexPath(IndexPath path) const {
  for (const auto& frc : frcs_) {
    if (path.section < frc->sections().size()) break;
    path.section -= int(frc->sections().size());
  }
  return path;
}

StoredObject* FetchedResultsTableDataSource::itemAtIndexPath(IndexPath path) const {
  const auto frc = frcAtIndexPath(path);
  if (!frc) return nullptr;
  const LiveList::Section section = frc->sections()[realIndexPathAtIndexPath(path).section];
  return path.row >= 0 && path.row < section.count ? frc->objectAt(section.first + path.row) : nullptr;
}

StoredObject* FetchedResultsTableDataSource::selectedItem() const {
  const auto table = table_.lock();
  const auto path = table ? table->indexPathForSelectedRow() : std::nullopt;
  return path ? itemAtIndexPath(*path) : nullptr;
}

int FetchedResultsTableDataSource::countSections(TableView& table) {
  int count = 0;
  for (const auto& frc : frcs_) {
    counted_[frc.get()] = frc->sections();
    count += int(frc->sections().size());
  }
  table.setSeparatorStyle(count > 0 ? SeparatorStyle::kSingleLine : SeparatorStyle::kNone);
  return count;
}

int FetchedResultsTableDataSource::countRows(TableView& table, int section) {
  const auto frc = frcAtIndexPath({section, 0});
  const int count = frc ? frc->sections()[realIndexPathAtIndexPath({section, 0}).section].count : 0;
  table.setSeparatorStyle(count > 0 ? SeparatorStyle::kSingleLine : SeparatorStyle::kNone);
  return count;
}

std::shared_ptr<TableViewCell> FetchedResultsTableDataSource::configureCell(
    std::shared_ptr<TableViewCell> cell, IndexPath path) {
  StoredObject* const item = itemAtIndexPath(path);
  return item && configureCellBlock ? configureCellBlock(std::move(cell), item, path) : nullptr;
}

// Changes. The list has moved on already, the table moves at the end.

std::optional<IndexPath> FetchedResultsTableDataSource::pathOf(const LiveList& frc, const Sections& sections,
                                                               int index) const {
  for (int i = 0; i < sections.size(); ++i) {
    const int row = index - sections[i].first;
    if (row >= 0 && row < sections[i].count) return IndexPath{firstSectionOf(frc) + i, row};
  }
  return {};
}

void FetchedResultsTableDataSource::controllerWillChangeContent(LiveList&) {
  if (const auto table = table_.lock()) table->beginUpdates();
}

void FetchedResultsTableDataSource::controllerDidChangeSection(LiveList& frc, const SectionChange& change) {
  const auto table = table_.lock();
  if (!table) return;
  const std::vector<int> sections{firstSectionOf(frc) + change.index};
  if (change.kind == ListChange::kInsert) table->insertSections(sections, RowAnimation::kFade);
  if (change.kind == ListChange::kDelete) table->deleteSections(sections, RowAnimation::kFade);
}

void FetchedResultsTableDataSource::controllerDidChangeObject(LiveList& frc, const ListChange& change) {
  const auto table = table_.lock();
  if (!table) return;
  const auto before = pathOf(frc, counted_[&frc], change.oldIndex);
  const auto now = pathOf(frc, frc.sections(), change.newIndex);
  switch (change.kind) {
    case ListChange::kInsert:
      if (now) table->insertRows({*now}, RowAnimation::kFade);
      break;
    case ListChange::kDelete:
      if (before) table->deleteRows({*before}, RowAnimation::kFade);
      break;
    case ListChange::kMove:
      // The same cell goes there, so that one under the finger stays under it.
      if (before && now) table->moveRow(*before, *now);
      [[fallthrough]];
    case ListChange::kUpdate:
      if (now) changed_.push_back(*now);
      break;
  }
}

void FetchedResultsTableDataSource::controllerDidChangeContent(LiveList& frc) {
  const auto table = table_.lock();
  const auto changed = std::exchange(changed_, {});
  if (!table) return;
  if (frcDidChangeBlock) frcDidChangeBlock(*table, frc);
  table->endUpdates();
  for (const IndexPath& path : changed) {
    if (const auto cell = table->cellForRow(path)) configureCell(cell, path);
  }
}
