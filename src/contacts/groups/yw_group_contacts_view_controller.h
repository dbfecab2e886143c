#pragma once

#include "api/shell_screen.h"
#include "contacts/groups/members/member_picker.h"
#include "contacts/lists/directory_refresh.h"
#include "platform/objects/live_results.h"
#include "ui_kit/lists/ios7_style_table_view_controller.h"
#include "ui_kit/status/pending_request.h"

class GroupContactsDelegateObject;
class PersonSearch;

// The user's public groups, or contact groups, with their members. The right button leads on: to making or
// finding a public group, or to where contact groups are managed.
class YWGroupContactsViewController : public IOS7StyleTableViewController, public ShellScreen {
 public:
  enum Type { kPublicGroups = 0, kCustomGroups = 1 };

  explicit YWGroupContactsViewController(Type type);

  void viewDidLoad() override;
  void viewWillAppear(bool animated) override;

  // ShellScreen.
  void reloadAvatars() override;
  void reloadPerson(qint64) override { reloadAvatars(); }
  void refreshDidBegin() override;
  void refreshDidEnd(bool succeeded) override;

 private:
  void setUpList();
  void makeManageButton();
  void offerPublicGroups();
  void createFinishedWithGroupId(quint32 groupId);

  const Type type_;
  std::shared_ptr<LiveList> customGroupFRC_, publicGroupFRC_;
  std::shared_ptr<GroupContactsDelegateObject> dataSource_;
  std::shared_ptr<PersonSearch> search_;
  std::optional<DirectoryRefresh> refresh_;
  std::shared_ptr<View> noContactView_;
  MemberPicker picker_{*this};
  PendingRequest request_;
};
