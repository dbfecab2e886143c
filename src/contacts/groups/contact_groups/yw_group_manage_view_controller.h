#pragma once

#include "contacts/groups/members/member_picker.h"
#include "contacts/groups/naming/name_alert.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/people/tree/section_view.h"
#include "ui_kit/status/pending_request.h"

class CustomGroup;

// Where contact groups are made, renamed and deleted. It only asks the server: the list follows the store. It
// is presented, in a stack of its own.
class YWGroupManageViewController : public IOS7StyleTableViewController {
 public:
  YWGroupManageViewController();

  void viewDidLoad() override;

 private:
  std::shared_ptr<TableViewCell> configureCell(const std::shared_ptr<TableViewCell>& used, CustomGroup* group,
                                               IndexPath path);
  void createFinishedWithGroupId(quint32 groupId);
  void askForName(CustomGroup* group);
  void rename(quint32 groupId, const QString& name);
  void askToDelete(CustomGroup* group);

  std::shared_ptr<FetchedResultsTableDataSource> dataSource_;
  SectionViewDelegate headerAnswers_;
  NameAlert alertView_;
  QString changeName_;  // what stands in it
  MemberPicker picker_{*this};
  PendingRequest request_;
};
