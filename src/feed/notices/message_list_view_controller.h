#pragma once

#include "api/shell_screen.h"
#include "platform/base/notification_center.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "protocol/session/session_context_delegate.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/swipe/rj_table_view_cell.h"

class MessageList;

// What others have done with the user's posts, and where they have mentioned him: first only what is new.
// Leaving the list marks all of it as read, but for what has come above the rows that were in view.
class MessageListViewController : public IOS7StyleTableViewController,
                                  public pSBNavigationControllerDelegate,
                                  public ShellScreen {
 public:
  MessageListViewController();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }
  bool sbNavShouldPopViewControllerAnimated(SBNavigationController&, bool) override;

 private:
  std::shared_ptr<View> makeMoreView();
  void setupDelegate();
  bool hasOlder() const;
  void showsOlderBar(bool shows);
  void updatePlaceholder();
  void reload();
  void noteSeen(const MessageList& notice);
  void open(const MessageList& notice);
  void cleanAll();

  qint64 newestSeen_ = 0;
  std::shared_ptr<LiveList> circleFrc_;
  std::shared_ptr<FetchedResultsTableDataSource> dataSource_;
  std::shared_ptr<View> noRecordView_, moreView_;
  RJTableViewCellDelegate swiping_;
  TQAlertViewDelegate cleaning_;
  SessionContextDelegate sessionAnswers_;
  Timer reloading_, clock_;
  Observation termination_;
  std::vector<Observation> visibleObservations_;
  StoreWatch names_;
};
