#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"

#include <set>

// The list of all broadcasts, system messages, OA notices or announcements: its first hundred rows.
class PublicNoticeDelegateObject : public FetchedResultsTableDataSource {
 public:
  static constexpr int kMostRows = 100;

  static std::shared_ptr<PublicNoticeDelegateObject> withTableView(TableView& table,
                                                                   const std::shared_ptr<LiveList>& frc);

 protected:
  void controllerDidChangeObject(LiveList& frc, const ListChange& change) override;
  void controllerDidChangeContent(LiveList& frc) override;

 private:
  // Of the change that is being told.
  std::set<int> gone_, come_;
  int grown_ = 0;
};
