#include "contacts/groups/contact_groups/yw_group_manage_view_controller.h"

#include "api/requests/comm_manager.h"
#include "api/router.h"
#include "contacts/groups/contact_groups/add_row_header.h"
#include "contacts/groups/contact_groups/custom_group_cell.h"
#include "contacts/groups/contact_groups/yw_group_contacts_manage_view_controller.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/naming/create_group_controller.h"
#include "directory/custom_group.h"
#include "directory/directory_lists.h"
#include "directory/records/contact_groups/custom_group_update_result.h"
#include "platform/objects/object_context.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "protocol/codec/records/trans_ack.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/alert_view_util.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "utilities/text.h"

namespace {

constexpr double kRowHeight = 56;
const int kLongestName = GroupNameController::longestName(GroupKind::kCustomGroup);

}  // namespace

YWGroupManageViewController::YWGroupManageViewController()
    : IOS7StyleTableViewController(TableStyle::kPlain) {
  setTitle(localized("联系组管理"));
}

void YWGroupManageViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  request_.tellsOfEveryFailure = true;
  navigationItem()->setRightItem(std::make_shared<BugBarButtonItem>(
      localized("完成"), [this](BarButtonItem&) { dismissViewControllerAnimated(true); }));
  const auto done = navigationItem()->rightItems().front()->button();
  key_buttons::confirmWith(done);
  key_buttons::leaveWith(done);
  headerAnswers_.sectionViewSelected = [this](SectionView&) {
    CreateGroupController::open(*this, GroupKind::kCustomGroup,
                                [this](quint32 groupId) { createFinishedWithGroupId(groupId); });
  };

  TableView& table = *tableView();
  group_list_look::dress(table, kRowHeight);
  table.setSectionHeaderHeight(kRowHeight);
  dataSource_ = FetchedResultsTableDataSource::withTableView(table, {directory_lists::customGroups()});
  dataSource_->cellIdentifier = "GroupContactsCell";
  dataSource_->configureCellBlock = [this](std::shared_ptr<TableViewCell> used, StoredObject* item,
                                           IndexPath path) {
    return configureCell(used, static_cast<CustomGroup*>(item), path);
  };
  dataSource_->viewForHeaderBlock = [this](int) {
    return addRowHeader("创建联系组", delegateOf(this, &YWGroupManageViewController::headerAnswers_));
  };
  dataSource_->didSelectCellBlock = [this](IndexPath path) {
    tableView()->deselectRow(path, true);
    if (auto* group = static_cast<CustomGroup*>(dataSource_->itemAtIndexPath(path))) askForName(group);
  };
  table.setDelegate(dataSource_->tableDelegate());
  table.reloadData();
}

std::shared_ptr<TableViewCell> YWGroupManageViewController::configureCell(
    const std::shared_ptr<TableViewCell>& used, CustomGroup* group, IndexPath path) {
  auto cell = std::dynamic_pointer_cast<CustomGroupCell>(used);
  if (!cell) {
    cell = std::make_shared<CustomGroupCell>(dataSource_->cellIdentifier);
    cell->leftButton->setImage(images::pngImageNamed("blue122/Delete_icon_2"));
    cell->rightButton->setImage(images::pngImageNamed("blue122/edit"));
  }
  cell->leftButton->removeActions(ControlEvent::kTouchUpInside);
  cell->leftButton->addAction(ControlEvent::kTouchUpInside, [screen = weak(this), group](Control&) {
    if (const auto alive = screen.lock()) alive->askToDelete(group);
  });
  cell->rightButton->removeActions(ControlEvent::kTouchUpInside);
  cell->rightButton->addAction(ControlEvent::kTouchUpInside, [group](Control&) {
    router::push(std::make_shared<YWGroupContactsManageViewController>(group));
  });
  cell->setIsShowTopLine(path.row == 0);
  cell->textLabel()->setText(group->name());
  return cell;
}

void YWGroupManageViewController::createFinishedWithGroupId(quint32 groupId) {
  const auto* group = accountStore().main().first<CustomGroup>({"sId = %u", groupId});
  picker_.openForCustomGroup({}, group->members(), [this, groupId](const QList<Person*>& persons) {
    request_.await<CustomGroupUpdateResult>(CommManager::updateCustomGroupInfo(groupId, persons, 0, {}, {}));
  });
}

void YWGroupManageViewController::askForName(CustomGroup* group) {
  // A name that came longer than this from elsewhere may stay so, and can be shortened.
  alertView_.shouldChange = [this](const QString& proposed) {
    return proposed.size() <= kLongestName || proposed.size() <= changeName_.size();
  };
  alertView_.didChange = [this](const QString& name) {
    changeName_ = name;
    alertView_.setConfirmEnabled(!name.isEmpty());
  };
  alertView_.didConfirm = [this, groupId = quint32(group->sId())] {
    rename(groupId, text::trim(changeName_));
  };
  alertView_.show(localized("重命名联系组"), group->name(), localized("请输入新的联系组名称"));
}

void YWGroupManageViewController::rename(quint32 groupId, const QString& name) {
  if (name.isEmpty() || name.size() > kLongestName) {
    AlertViewUtil::showAlertNoTitle(localized("输入名称不能为空！"));
  } else if (GroupNameController::checkNameIsFree(GroupKind::kCustomGroup, name)) {
    request_.await<CustomGroupUpdateResult>(CommManager::updateCustomGroupName(name, groupId));
  }
}

void YWGroupManageViewController::askToDelete(CustomGroup* group) {
  const auto question = AlertViewUtil::showAlertWithMessage(localized("确定删除该联系组？"), {},
                                                            localized("cancel"), AlertViewUtil::Delegate());
  question->buttonActionHandler = [screen = weak(this), group](int index) {
    const auto alive = screen.lock();
    if (!alive || index != 1 || group->isGone() || !PendingRequest::checkNetwork()) return;
    alive->request_.await<TransAck>(
        CommManager::deleteCustomGroup(quint32(group->sId()), quint32(group->clientTime())));
  };
}
