#pragma once

#include "platform/base/notification_center.h"
#include "platform/base/timer.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"

class AdLoadingView;
class AdMessageDataSource;

// The articles of the service team, the newest at the bottom. Pulling at the top brings older ones.
class AdMessageViewController : public ViewController {
 public:
  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  void viewDidDisappear(bool animated) override;

  TableView& tableView() const { return *tableView_; }
  const AdMessageDataSource& dataSource() const { return *dataSource_; }

  // A pill at the lower edge, as long as somebody wants it.
  void showBottomLoadingView();
  void hideBottomLoadingView();

 private:
  void askForOlder();
  void delayLoadingOldMessage();
  void updateBackgroundImg();

  std::shared_ptr<TableView> tableView_;
  std::shared_ptr<AdMessageDataSource> dataSource_;
  std::shared_ptr<AdLoadingView> tLoadingView_, bLoadingView_;
  int loadingViewShowCount_ = 0;
  TableDelegate events_;
  Observation links_;
  Timer loading_;
  bool hasMoreMessage_ = false;
};
