#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/navigation/sb_navigation_controller.h"
#include "ui_kit/people/contact_picker.h"
#include "ui_kit/people/tree/section_view.h"

class BarButtonItem;
class Domain;

// Chooses departments of the user's organisation, or all of it. Every node is a header without rows. Others
// open it through router::pickDepartments.
class ChooseDeptsController : public IOS7StyleTableViewController, public pSBNavigationControllerDelegate {
 public:
  explicit ChooseDeptsController(const DepartmentPicker& picker);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;

 private:
  int collectNodes();
  void collect(DirectoryNode* node);
  std::shared_ptr<View> viewForHeader(DirectoryNode* node);
  void toggle(DirectoryNode* node);
  void showChoice();
  void clearMarks();
  void confirm();

  const DepartmentPicker picker_;
  QList<DirectoryNode*> selectedDepts_;
  std::shared_ptr<LiveResults<Domain>> domains_;
  std::vector<DirectoryNode*> nodes_;  // the table's sections
  std::shared_ptr<BarButtonItem> confirmButton_;
  SectionViewDelegate headerAnswers_;
  StoreWatch watch_;
};
