#pragma once

#include "directory/records/public_groups/group_query_result.h"
#include "platform/views/controllers/table_view_controller.h"

// The public groups that a search has found. A row leads to the group's profile, where one can join it.
class PublicGroupQueryResultsViewController : public TableViewController {
 public:
  explicit PublicGroupQueryResultsViewController(const QList<GroupQueryResultOne>& groups);

  void viewDidLoad() override;

 private:
  const QList<GroupQueryResultOne> groups_;
};
