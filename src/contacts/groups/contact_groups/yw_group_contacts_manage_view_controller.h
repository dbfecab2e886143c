#pragma once

#include "contacts/groups/members/member_picker.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/lists/fetched_results_table_data_source.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/tree/section_view.h"
#include "ui_kit/status/pending_request.h"
#include "ui_kit/swipe/rj_table_view_cell.h"

class CustomGroup;
class Person;

// The members of one contact group: the header adds some, a row dragged aside removes one. It only asks the
// server: the list follows the store.
class YWGroupContactsManageViewController : public IOS7StyleTableViewController,
                                            public pSBNavigationControllerDelegate {
 public:
  explicit YWGroupContactsManageViewController(CustomGroup* customGroup);

  void viewDidLoad() override;
  void viewDidAppear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 private:
  void followGroup();
  void showTitle();
  void askToRemove(Person* person);

  CustomGroup* const customGroup_;
  const std::shared_ptr<LiveList> contactsFrc_;
  std::shared_ptr<FetchedResultsTableDataSource> dataSource_;
  StoreWatch groupWatch_;
  SectionViewDelegate headerAnswers_;
  RJTableViewCellDelegate cellAnswers_;
  MemberPicker picker_{*this};
  PendingRequest request_;
};
