#pragma once

#include "platform/objects/live_results.h"
#include "platform/views/controllers/view_controller.h"
#include "platform/views/lists/table_view.h"
#include "ui_kit/lists/dictory_data_source.h"

class CallRecordDetailHeadview;
class SingleChat;
class SingleChatDetail;

// All calls with one person, by days, the newest first. It follows the store.
class CallRecordDetailViewController : public ViewController {
 public:
  explicit CallRecordDetailViewController(SingleChat* singleChat);

  void viewDidLoad() override;

 private:
  void setDicData();
  void clearAllCallRecord();
  void call() const;

  SingleChat* const singleChat_;
  std::shared_ptr<LiveList> frc_;
  std::shared_ptr<DictoryDataSource<SingleChatDetail*>> dataSource_;
  std::shared_ptr<TableView> callTableView_;
  std::shared_ptr<CallRecordDetailHeadview> headView_;
  LiveResultsDelegate changes_;
  TableDelegate events_;
};
