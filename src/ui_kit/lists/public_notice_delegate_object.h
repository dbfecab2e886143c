#pragma once

#include "platform/objects/live_results.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"

// The list of all broadcasts, system messages, OA notices or announcements: its first hundred rows.
class PublicNoticeDelegateObject : public FetchedResultsTableDataSource {
 public:
  static constexpr int kMostRows = 100;

  static std::shared_ptr<PublicNoticeDelegateObject> withTableView(TableView& table,
                                                                   const std::shared_ptr<LiveList>& frc);

 protected:
  void controllerWillChangeContent(LiveList& frc) override;
  void controllerDidChangeObject(LiveList& frc, const ListChange& change) override;
  void controllerDidChangeContent(LiveList& frc) override;

 private:
  int shownRows_ = 0;
  bool isCut_ = false;  // rows come and go at the lower end that the list knows nothing of
};
