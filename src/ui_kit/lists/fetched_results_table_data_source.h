#pragma once

#include "platform/objects/live_results.h"
#include "platform/views/lists/table_view.h"

// Shows one or more live results as the sections of a table, one list after the other, and follows their
// changes row by row. The base of the lists that need more: they replace members of `source_` and `events_`,
// and override what is called for changes.
//
//   people_ = FetchedResultsTableDataSource::withTableView(*table, {store.live<Person>(...)});
//   people_->cellIdentifier = "person";
//   people_->configureCellBlock = [](std::shared_ptr<TableViewCell> cell, StoredObject* item, IndexPath)
//   {...}; table->setDelegate(people_->tableDelegate());  // where selection, headers or scrolling matter
class FetchedResultsTableDataSource : public std::enable_shared_from_this<FetchedResultsTableDataSource> {
 public:
  using Frcs = std::vector<std::shared_ptr<LiveList>>;

  static std::shared_ptr<FetchedResultsTableDataSource> withTableView(TableView& table, const Frcs& frcs);
  FetchedResultsTableDataSource();
  virtual ~FetchedResultsTableDataSource() = default;
  // For subclasses: after being made, before anything else.
  void setup(TableView& table, const Frcs& frcs);

  // Fills the cell, or makes one when it is null. Also called for a row in view whose object has changed.
  std::function<std::shared_ptr<TableViewCell>(std::shared_ptr<TableViewCell> cell, StoredObject* item,
                                               IndexPath path)>
      configureCellBlock;
  std::function<void(IndexPath)> didSelectCellBlock;
  std::function<std::shared_ptr<View>(int section)> viewForHeaderBlock;
  std::function<void(TableView&, LiveList&)> frcDidChangeBlock;  // before the table shows the change
  QString cellIdentifier;
  std::weak_ptr<ScrollDelegate> forwardTarget;  // hears of the table's scrolling

  std::weak_ptr<TableDelegate> tableDelegate() {
    return std::shared_ptr<TableDelegate>(shared_from_this(), &events_);
  }
  std::shared_ptr<TableView> tableView() const { return table_.lock(); }

  // Other lists from now on; the table is not loaded anew.
  void changeFrcs(const Frcs& frcs);
  void changePredicate(const Predicate& predicate, int index);
  void reloadTableView();

  const Frcs& frcArray() const { return frcs_; }
  // The only list; null when there are several.
  std::shared_ptr<LiveList> frc() const { return frcs_.size() == 1 ? frcs_.front() : nullptr; }
  // The list to which a section of the table belongs, and the path within it.
  std::shared_ptr<LiveList> frcAtIndexPath(IndexPath path) const;
  IndexPath realIndexPathAtIndexPath(IndexPath path) const;
  // Null for a row that doesn't exist.
  StoredObject* itemAtIndexPath(IndexPath path) const;
  StoredObject* selectedItem() const;

 protected:
  virtual std::shared_ptr<TableViewCell> configureCell(std::shared_ptr<TableViewCell> cell, IndexPath path);
  virtual void controllerWillChangeContent(LiveList& frc);
  virtual void controllerDidChangeSection(LiveList& frc, const SectionChange& change);
  virtual void controllerDidChangeObject(LiveList& frc, const ListChange& change);
  virtual void controllerDidChangeContent(LiveList& frc);

  TableDataSource source_;
  TableDelegate events_;

 private:
  using Sections = QList<LiveList::Section>;
  std::shared_ptr<LiveResultsDelegate> answersFor(LiveList& frc);
  int firstSectionOf(const LiveList& frc) const;
  std::optional<IndexPath> pathOf(const LiveList& frc, const Sections& sections, int index) const;
  int countSections(TableView& table);
  int countRows(TableView& table, int section);
  void forwardScrolling();

  std::weak_ptr<TableView> table_;
  Frcs frcs_;
  std::vector<std::shared_ptr<LiveResultsDelegate>> answers_;
  std::map<const LiveList*, Sections> counted_;  // as the table knows them
  std::vector<IndexPath> changed_;               // rows to fill again once the table has moved on
};
