#pragma once

#include "api/shell_screen.h"
#include "contacts/lists/directory_refresh.h"
#include "directory/directory_lists.h"
#include "platform/objects/live_results.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"

class AllPersonController;
class BarButtonItem;
class GroupTypeListController;
class ORGDelegateObject;
class PersonSearch;

// The contacts tab: the search, the rows that lead to groups and to all contacts, and the organisation's
// tree. Above a chat the same screen chooses whose card is to be sent.
class ContactsController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  static std::shared_ptr<ContactsController> make();
  static std::shared_ptr<ContactsController> withBusinessCardFor(Person* partner);

  ContactsController() : IOS7StyleTableViewController(TableStyle::kPlain) {}

  PersonSearch& search() const { return *search_; }
  ORGDelegateObject& orgDelegate() const { return *orgDelegate_; }
  const std::shared_ptr<LiveResults<Person>>& personFRC() const { return personFRC_; }

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewDidAppear(bool animated) override;

  // ShellScreen.
  void reloadRows() override;
  void reloadAvatars() override;
  void reloadPerson(qint64 personId) override;
  void refreshDidBegin() override;
  void refreshDidEnd(bool succeeded) override;
  void tabPressedAgain() override;

 private:
  void setUpGroupRows();
  void setupFrc();
  void openFirstDomain();
  void openGroupRow(int row);

  Person* partners_ = nullptr;  // who is to get a card
  std::shared_ptr<LiveResults<Domain>> domainFRC_;
  std::shared_ptr<LiveResults<Person>> personFRC_;
  std::shared_ptr<LiveResults<CustomGroup>> customGroupFRC_;
  std::shared_ptr<LiveResults<PublicGroupChat>> publicGroupFRC_;
  std::shared_ptr<ORGDelegateObject> orgDelegate_;
  std::shared_ptr<GroupTypeListController> gtlController_;
  TableDelegate groupRowAnswers_;
  std::shared_ptr<PersonSearch> search_;
  std::optional<DirectoryRefresh> refresh_;
  std::shared_ptr<BarButtonItem> functionItem_;
  std::weak_ptr<AllPersonController> allPersonsController_;
};
