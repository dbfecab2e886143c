#pragma once

#include "contacts/pickers/picker_page.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"

class Domain;
class GroupTypeListController;
class ORGDelegateObject;

// The first page of the picker: the organisations' tree, below the ways to the groups and to everybody.
// Others open it through router::pickContacts.
class SelectContactsViewController : public PickerPage {
 public:
  explicit SelectContactsViewController(const ContactPicker& picker);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;
  QString sbNavBackTitleForController(SBNavigationController& stack, ViewController& screen) override;
  void reloadRows() override;

 protected:
  bool isTab() const override { return isTab_; }

 private:
  Predicate personPredicate() const;
  void setupFrc();
  void reloadPersonFrc();
  void setUpGroupTypeList();
  void setUpOrgDelegate();
  void openGroupType(int row);

  const bool showFriendOrg_, showGroup_, isTransMsgSelect_, isTab_;
  std::shared_ptr<LiveResults<Domain>> domainFRC_;
  std::shared_ptr<ORGDelegateObject> orgDelegate_;
  std::shared_ptr<GroupTypeListController> gtlController_;
  TableDelegate groupTypeAnswers_;
  StoreWatch watch_;
};
