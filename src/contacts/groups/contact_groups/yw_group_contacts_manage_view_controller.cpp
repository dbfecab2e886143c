#include "contacts/groups/contact_groups/yw_group_contacts_manage_view_controller.h"

#include "api/requests/comm_manager.h"
#include "api/requests/contact_group.h"
#include "api/router.h"
#include "contacts/groups/contact_groups/add_row_header.h"
#include "contacts/groups/group_list_look.h"
#include "contacts/groups/members/partner_list_cell.h"
#include "directory/custom_group.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "directory/records/contact_groups/custom_group_update_result.h"
#include "platform/objects/live_results.h"
#include "store/account/account_store.h"
#include "ui_kit/alerts/tq_alert_view.h"
#include "ui_kit/navigation/way_back.h"

YWGroupContactsManageViewController::YWGroupContactsManageViewController(CustomGroup* customGroup)
    : IOS7StyleTableViewController(TableStyle::kPlain),
      customGroup_(customGroup),
      contactsFrc_(accountStore().live<Person>(
          {"customGroups contains %@ and (personState & %d) = 0", customGroup, kStateDeleted},
          "indexTitle,name")) {
  showTitle();
}

void YWGroupContactsManageViewController::followGroup() {
  customGroup_->isGone() ? way_back::pop(*this) : showTitle();
}

void YWGroupContactsManageViewController::showTitle() {
  setTitle(QString("%1（%2人）").arg(customGroup_->name(), QString::number(contactsFrc_->count())));
}

void YWGroupContactsManageViewController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  request_.tellsOfEveryFailure = true;
  headerAnswers_.sectionViewSelected = [this](SectionView&) {
    const auto groupId = quint32(customGroup_->sId());
    picker_.openForCustomGroup(ContactGroup::withId(groupId).persons(), {}, [=, this](const auto& persons) {
      request_.await<CustomGroupUpdateResult>(CommManager::addToCustomGroup(groupId, persons));
    });
  };
  cellAnswers_.didTriggerRightUtilityButton = [this](RJTableViewCell& cell, int) {
    askToRemove(static_cast<PartnerListCell&>(cell).person());
    cell.hideUtilityButtons(true);
  };

  TableView& table = *tableView();
  group_list_look::dress(table, PartnerListCell::kHeight);
  table.setSectionHeaderHeight(PartnerListCell::kHeight);
  dataSource_ = FetchedResultsTableDataSource::withTableView(table, {contactsFrc_});
  dataSource_->cellIdentifier = "GroupContactsCell";
  dataSource_->configureCellBlock = [this](std::shared_ptr<TableViewCell> used, StoredObject* item,
                                           IndexPath) {
    auto cell = std::dynamic_pointer_cast<PartnerListCell>(used);
    if (!cell) cell = std::make_shared<PartnerListCell>(dataSource_->cellIdentifier, *tableView());
    cell->setPerson(static_cast<Person*>(item));
    cell->setIndent(29);
    cell->delegate = delegateOf(this, &YWGroupContactsManageViewController::cellAnswers_);
    return cell;
  };
  dataSource_->viewForHeaderBlock = [this](int) {
    return addRowHeader("添加成员", delegateOf(this, &YWGroupContactsManageViewController::headerAnswers_));
  };
  dataSource_->didSelectCellBlock = [this](IndexPath path) {
    if (auto* person = static_cast<Person*>(dataSource_->itemAtIndexPath(path)))
      router::openPersonCard(person);
  };
  // Another device may delete or rename the group without a change among its members.
  dataSource_->frcDidChangeBlock = [this](TableView&, LiveList&) { followGroup(); };
  groupWatch_ = StoreWatch({StoreWatch::of<CustomGroup>({"name"})}, [this] { followGroup(); });
  table.setDelegate(dataSource_->tableDelegate());
  table.reloadData();
}

// It may have been deleted while another screen lay over this one.
void YWGroupContactsManageViewController::viewDidAppear(bool animated) {
  IOS7StyleTableViewController::viewDidAppear(animated);
  followGroup();
}

QString YWGroupContactsManageViewController::sbNavBackTitleForController(SBNavigationController&,
                                                                         ViewController&) {
  return localized("back");
}

void YWGroupContactsManageViewController::askToRemove(Person* person) {
  const auto question = TQAlertView::withTitle({}, localized("确认删除成员？"), {}, localized("cancel"),
                                               {localized("confirm")});
  question->buttonActionHandler = [screen = weak(this), person](int index) {
    const auto alive = screen.lock();
    if (!alive || index != 1 || !PendingRequest::checkNetwork()) return;
    CommManager::removeFromCustomGroup(quint32(alive->customGroup_->sId()), {person});
  };
  question->show();
}
