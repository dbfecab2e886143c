#include "contacts/groups/yw_group_contacts_view_controller.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/contact_groups/yw_group_manage_view_controller.h"
#include "contacts/groups/group_contacts_delegate_object.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/members/partner_list_cell.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "contacts/groups/public_groups/public_group_query_view_controller.h"
#include "directory/directory_lists.h"
#include "directory/person.h"
#include "directory/records/public_groups/group_add_member_result.h"
#include "platform/base/localized.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/navigation_item.h"
#include "store/account/account_store.h"
#include "store/account/mobile_privilege.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/alerts/choice_sheet.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/people/search/person_search.h"
#include "utilities/images.h"

YWGroupContactsViewController::YWGroupContactsViewController(Type type)
    : IOS7StyleTableViewController(TableStyle::kPlain), type_(type) {
  setTitle(localized(type == kPublicGroups ? "我的群" : "联系组"));
}

void YWGroupContactsViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  request_.tellsOfEveryFailure = true;
  customGroupFRC_ = directory_lists::customGroups();
  publicGroupFRC_ = directory_lists::publicGroups();

  TableView& table = *tableView();
  group_list_look::dress(table, PartnerListCell::kHeight);
  noContactView_ = type_ == kPublicGroups
                       ? group_list_look::placeholder("您还没有群", "blue122/no_img_9")
                       : group_list_look::placeholder("您还没有联系组", "blue122/no_img_8");
  table.addSubview(noContactView_);
  refresh_.emplace(table);
  search_ = PersonSearch::make(*this, SearchPersonViewController::kBrowse);
  table.setTableHeaderView(search_->searchBar());
  setUpList();
  makeManageButton();
}

void YWGroupContactsViewController::setUpList() {
  const auto& shown = type_ == kPublicGroups ? publicGroupFRC_ : customGroupFRC_;
  dataSource_ = GroupContactsDelegateObject::withTableView(*tableView(), shown);
  dataSource_->refreshView = refresh_->view();
  dataSource_->frcDidChangeBlock = [this](TableView&, LiveList& groups) {
    noContactView_->setHidden(!groups.isEmpty());
  };
  noContactView_->setHidden(!shown->isEmpty());
}

void YWGroupContactsViewController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  refresh_->autoRefreshForDropDown(true);
  search_->setSources(directory_lists::persons(), customGroupFRC_, publicGroupFRC_);
  tableView()->reloadData();
}

void YWGroupContactsViewController::reloadAvatars() {
  if (isVisible()) tableView()->setNeedsReloadData();
}

void YWGroupContactsViewController::refreshDidBegin() {
  if (refresh_) refresh_->autoRefreshForDropDown(isVisible());
}

void YWGroupContactsViewController::refreshDidEnd(bool succeeded) {
  if (refresh_) refresh_->refreshDidEnd(succeeded);
}

void YWGroupContactsViewController::makeManageButton() {
  const auto manage = [this](BarButtonItem&) {
    presentViewController(SBNavigationController::withRoot(std::make_shared<YWGroupManageViewController>()),
                          true);
  };
  navigationItem()->setRightItem(
      type_ == kCustomGroups
          ? std::make_shared<BugBarButtonItem>(localized("管理"), manage)
          : std::make_shared<BugBarButtonItem>(images::pngImageNamed("blue122/contacts_icon_top"),
                                               images::pngImageNamed("blue122/contacts_icon_topa"),
                                               [this](BarButtonItem&) { offerPublicGroups(); }));
}

void YWGroupContactsViewController::offerPublicGroups() {
  std::vector<choice_sheet::Choice> choices;
  const MobilePrivilege* rights = Accountx::currentAccount()->mobilePriv();
  if (rights && rights->createPublicGroup()) {
    choices.push_back({"创建群", [screen = weak(this)] {
                         const auto alive = screen.lock();
                         if (!alive) return;
                         CreateGroupController::open(*alive, GroupKind::kPublicGroup,
                                                     [self = alive.get()](quint32 groupId) {
                                                       self->createFinishedWithGroupId(groupId);
                                                     });
                       }});
  }
  choices.push_back({"加入群", [] { router::push(std::make_shared<PublicGroupQueryViewController>()); }});
  choice_sheet::show({}, choices);
}

void YWGroupContactsViewController::createFinishedWithGroupId(quint32 groupId) {
  const auto* group = accountStore().main().first<PublicGroupChat>({"chatId = %u", groupId});
  picker_.openForPublicGroup(
      *group, {Accountx::currentAccount()->person(), group->creater()},
      [this, groupId](const QList<Person*>& persons) {
        request_.await<GroupAddMemberResult>(CommManager::addMemberToPublicGroup(groupId, persons));
      });
}
