#pragma once

#include "api/shell_screen.h"
#include "platform/objects/live_results.h"
#include "platform/objects/store_watch.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/status/pending_request.h"

#include <QSet>

class BarButtonItem;
class CustomGroup;
class Person;
class PublicGroupChat;

// The members of a public group or a contact group, or some persons. Those who manage the group can mark
// members and remove them; the rows go at once, and come back unless the server agrees. Persons without a
// group are only taken off the list.
class GroupListController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  static std::shared_ptr<GroupListController> withPersons(const QList<Person*>& persons,
                                                          bool canEdit = false);
  static std::shared_ptr<GroupListController> withGroupChat(PublicGroupChat* group, bool canEdit = true);
  static std::shared_ptr<GroupListController> withCustomGroup(CustomGroup* group, bool canEdit = true);
  GroupListController() : IOS7StyleTableViewController(TableStyle::kPlain) {}

  const QList<Person*>& personList() const { return personList_; }
  void reloadData();

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;
  void viewWillDisappear(bool animated) override;

  // ShellScreen.
  void reloadRows() override;
  void reloadAvatars() override { reloadRows(); }
  bool holdsWork() const override { return !selectPersons_.isEmpty(); }

 private:
  std::shared_ptr<TableViewCell> cellFor(TableView& table, Person* person) const;
  void didSelect(IndexPath path);
  bool mayEdit() const;
  bool isLocked(const Person* person) const;
  void showButton();
  void editGroupMembers();
  void didAnswerAlert(bool isConfirmed);
  void endEditing();
  void remove(const QList<Person*>& persons);

  QList<Person*> personList_;
  PublicGroupChat* groupChat_ = nullptr;
  CustomGroup* customGroup_ = nullptr;
  bool canEdit_ = false;
  bool groupIsEditing_ = false;
  QSet<Person*> selectPersons_;
  QSet<Person*> removing_;  // the server has not answered yet

  std::shared_ptr<BarButtonItem> editButton_;
  std::shared_ptr<LiveList> groupFrc_;  // the group's own row
  LiveResultsDelegate groupAnswers_;
  StoreWatch watch_;
  PendingRequest request_;
};
