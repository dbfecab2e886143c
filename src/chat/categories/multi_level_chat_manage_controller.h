#pragma once

#include "chat/conversations/recent_chat_cell.h"
#include "platform/base/notification_center.h"
#include "platform/objects/live_results.h"
#include "platform/objects/object_id.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/view.h"

class FetchedResultsTableDataSource;
class RecentChat;
class RequestList;

// What one row of the conversation list stands for: all broadcasts, system messages, requests, calls, notices
// of the office system or announcements, the newest first. Who has seen the list has nothing unread in it.
class MultiLevelChatManageController : public ViewController {
 public:
  explicit MultiLevelChatManageController(qint16 type);  // a RecentChatType

  qint16 type() const { return type_; }
  const std::shared_ptr<TableView>& tableView() const { return tableView_; }

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewDidDisappear(bool animated) override;

 private:
  void setupDataSource();
  void showEmptiness();
  std::shared_ptr<TableViewCell> callCell(std::shared_ptr<TableViewCell> used, RecentChat& row);
  void open(const RecentChat* row) const;
  void clearUnreadNum();
  void trim() const;
  void cleanUpComfirm();
  static void cleanUp(qint16 type, const QList<ObjectId>& rows);

  const qint16 type_;
  std::shared_ptr<TableView> tableView_;
  std::shared_ptr<View> noRecordImageView_;
  std::shared_ptr<LiveResults<RecentChat>> frc_;
  std::shared_ptr<FetchedResultsTableDataSource> frcDataSource_;  // or, for the requests:
  std::shared_ptr<RequestList> requests_;
  StoreWatch items_;
  Observation midnight_;
  LiveResultsDelegate changes_;
  RecentChatCellDelegate avatars_;
};
