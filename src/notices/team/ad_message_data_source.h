#pragma once

#include "platform/objects/live_results.h"
#include "platform/views/lists/table_view.h"

class AdHyperTextMessage;
class ServiceMsg;

// The articles that a table shows, oldest first: the newest page, the older ones that were asked for, and
// what has come since.
class AdMessageDataSource : public std::enable_shared_from_this<AdMessageDataSource> {
 public:
  static constexpr int kPage = 10;

  // Shows the newest page.
  static std::shared_ptr<AdMessageDataSource> withTableView(const std::shared_ptr<TableView>& table);

  // Puts the next page above the others, and tells how many it holds.
  int loadOlder();
  // Null for a row of an unknown kind.
  std::shared_ptr<AdHyperTextMessage> modelAt(int row) const;
  const QList<ServiceMsg*>& chatArray() const { return chatArray_; }

  void scrollToBottom(bool animated);

 private:
  void didChangeObject(const ListChange& change);
  void didChangeContent();

  std::shared_ptr<TableView> table_;
  std::shared_ptr<LiveResults<ServiceMsg>> ywTeamFrc_;  // all of them, newest first
  QList<ServiceMsg*> chatArray_;
  TableDataSource rows_;
  LiveResultsDelegate changes_;
  std::vector<IndexPath> added_;
  bool hasLostRows_ = false;
};
