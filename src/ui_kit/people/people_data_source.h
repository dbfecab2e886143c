#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"

class UVARefreshTableHeaderView;

// What the lists of the directory have in common: rows of persons over one live list, which they take over
// from whoever showed it before, and a header that is pulled down to refresh.
class PeopleDataSource : public FetchedResultsTableDataSource {
 public:
  std::weak_ptr<UVARefreshTableHeaderView> refreshView;

  // For who has several lists in hand. Such a source shows one: there is none for more.
  template <class Source>
  static std::shared_ptr<Source> withLists(TableView& table, const Frcs& lists) {
    return lists.size() == 1 ? Source::withTableView(table, lists.front()) : nullptr;
  }

  // Fills the rows in view again: those of one person, or all.
  void reloadPersons(std::optional<qint64> personId = {});

 protected:
  PeopleDataSource();
  // Becomes the table's data source and delegate.
  void takeOver(TableView& table, const std::shared_ptr<LiveList>& list);
};
