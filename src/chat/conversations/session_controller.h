#pragma once

#include "api/shell_screen.h"
#include "chat/conversations/recent_chat_cell.h"
#include "platform/base/notification_center.h"
#include "platform/objects/store_watch.h"
#include "platform/views/controllers/table_view_controller.h"
#include "ui_kit/alerts/qxr_actionsheet.h"

class BarButtonItem;
class ConnectStateView;
class FetchedResultsTableDataSource;
class SessionAlertview;

// The first tab: all conversations, the latest on top, and a row for each category of single items. It
// follows the store by itself. Of the store it changes only which rows there are; the conversations behind
// them stay.
class SessionController final : public TableViewController, public ShellScreen {
 public:
  SessionController();
  ~SessionController() override;

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  void reloadRows() override;
  void reloadAvatars() override;
  void reloadPerson(qint64 personId) override;
  void showType(unsigned type) override;
  void showConnectState(int state) override;
  // Goes to the next unread conversation below, and after the last one back to the top.
  void tabPressedAgain() override;

 protected:
  std::shared_ptr<TableView> makeTableView(TableStyle style) override;

 private:
  std::shared_ptr<TableViewCell> fill(std::shared_ptr<TableViewCell> cell, RecentChat& row);
  void forEachVisibleCell(const std::function<void(RecentChatCell&)>& block);
  void contentChanged();
  void open(RecentChat& row);
  void functionItemHandle();
  void openAvatar(RecentChatCell& cell);
  static void remove(const RecentChat& row);
  static void trimRows();
  static void trimCategories();
  void validateAndBinding();

  std::shared_ptr<FetchedResultsTableDataSource> rows_;
  RJTableViewCellDelegate swipes_;
  RecentChatCellDelegate avatars_;
  ScrollDelegate scrolling_;
  std::shared_ptr<View> noSessionView_;
  std::shared_ptr<SessionAlertview> alertView_;
  std::shared_ptr<ConnectStateView> rotateView_;
  std::shared_ptr<BarButtonItem> connectButtonItem_, functionItem_;
  QXRActionSheetDelegate functions_;
  Observation midnight_;
  StoreWatch items_;
  int knownUnread_ = 0;                // in the row that shows its button
  const RecentChat* ledTo_ = nullptr;  // by the last press of the tab
  bool wasLeft_ = false;
  bool showed_ = false;  // the reminder to bind has had its turn
};
