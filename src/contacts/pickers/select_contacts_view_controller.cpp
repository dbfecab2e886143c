#include "contacts/pickers/select_contacts_view_controller.h"

#include "api/accountx.h"
#include "contacts/pickers/group_type_list_controller.h"
#include "contacts/pickers/select_all_persons_view_controller.h"
#include "contacts/pickers/select_group_contacts_view_controller.h"
#include "directory/department.h"
#include "directory/directory_lists.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/live_results.h"
#include "store/account/account_store.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/tree/org_delegate_object.h"

namespace {

std::shared_ptr<YWSelectedManager> managerFor(const ContactPicker& picker) {
  if (picker.manager) return picker.manager;
  const auto manager = std::make_shared<YWSelectedManager>();
  manager->delegate = picker.delegate;
  manager->setIgnoreObjs(picker.ignoreObjs);
  manager->ignoreDefaultSelect = picker.ignoreDefaultSelect;
  manager->selectedLimit = picker.limit;
  manager->setDefaultSelectedObjs(picker.selectedObjs);
  return manager;
}

}  // namespace

SelectContactsViewController::SelectContactsViewController(const ContactPicker& picker)
    : PickerPage({.manager = managerFor(picker)}),
      showFriendOrg_(picker.showFriendOrg),
      showGroup_(picker.showGroup),
      isTransMsgSelect_(picker.isTransMsgSelect),
      isTab_(picker.manager != nullptr) {
  setTitle(picker.title);
}

void SelectContactsViewController::viewDidLoad() {
  setupFrc();
  PickerPage::viewDidLoad();
  search().controller().hidesNavigationBar = !isTransMsgSelect_;
  setUpGroupTypeList();
  setUpOrgDelegate();
}

void SelectContactsViewController::viewWillAppear(bool animated) {
  reloadPersonFrc();  // organisations may have come while another screen lay over this one
  PickerPage::viewWillAppear(animated);
}

void SelectContactsViewController::viewDidAppear(bool animated) {
  PickerPage::viewDidAppear(animated);
  // The list of all is one tap away.
  if (!isTab_) sources_.personFRC->fetchLater(ThreadManager::getInstance().otherOperQueue());
}

QString SelectContactsViewController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("cancel");
}

void SelectContactsViewController::setupFrc() {
  domainFRC_ = showFriendOrg_
                   ? directory_lists::domains()
                   : accountStore().live<Domain>({"name = %@", Accountx::currentDomain()}, "orderId");
  if (domainFRC_->count() >= 2) domainFRC_->at(0)->open = true;
  sources_.personFRC = directory_lists::persons(personPredicate());
  sources_.customGroupFRC = directory_lists::customGroups();
  sources_.publicGroupFRC = directory_lists::publicGroups();
}

Predicate SelectContactsViewController::personPredicate() const {
  QStringList names;
  for (const Domain* domain : domainFRC_->objects()) names.append(domain->name());
  return directory_lists::visiblePersons(names);
}

void SelectContactsViewController::reloadPersonFrc() {
  if (directory_lists::filter(*sources_.personFRC, personPredicate())) setupSearchDelegate();
}

void SelectContactsViewController::reloadRows() {
  if (!isVisible()) return;
  reloadPersonFrc();
  orgDelegate_->reloadDirectory();
}

void SelectContactsViewController::setUpGroupTypeList() {
  groupTypeAnswers_.heightForRow = [this](TableView&, IndexPath) { return isTab_ ? 0 : 44; };
  groupTypeAnswers_.didSelectRow = [this](TableView& table, IndexPath path) {
    openGroupType(path.row);
    table.deselectRow(path, true);
  };
  gtlController_ = std::make_shared<GroupTypeListController>(showGroup_, true);
  gtlController_->tableView()->setDelegate(
      delegateOf(this, &SelectContactsViewController::groupTypeAnswers_));
  gtlController_->tableView()->setTableHeaderView(search().searchBar());
  gtlController_->setTableViewFooterText("");
  addChildViewController(gtlController_);
  tableView()->setTableHeaderView(gtlController_->view());
}

void SelectContactsViewController::openGroupType(int row) {
  auto* stack = navigationController();
  if (!stack) return;
  if (row == 0 && showGroup_) {
    stack->pushViewController(std::make_shared<SelectGroupContactsViewController>(sources_), true);
  } else {
    reloadPersonFrc();
    stack->pushViewController(std::make_shared<SelectAllPersonsViewController>(sources_), true);
  }
}

void SelectContactsViewController::setUpOrgDelegate() {
  orgDelegate_ = ORGDelegateObject::withTableView(*tableView(), domainFRC_);
  orgDelegate_->isSelectAble = orgDelegate_->hasTopLevel = true;
  orgDelegate_->configureCellBlock = PersonCell::configSelectedCell(false, sources_.manager);
  orgDelegate_->didSelectCellBlock = [this](IndexPath path) {
    didSelectRow(*tableView(), path, orgDelegate_->itemAtIndexPath(path));
  };
  orgDelegate_->sectionViewRightButtonPressed = [this](SectionView& header) {
    toggle(header.deptOrDomain());
  };
  orgDelegate_->frcDidChangeBlock = [this](TableView&, LiveList&) { reloadRows(); };
  // Who joins or leaves a department changes whether all of it is chosen.
  watch_ = StoreWatch({StoreWatch::of<Person>({"personState", "department", "domain"}),
                       StoreWatch::of<Department>({"state", "parentDepartment", "domain"})},
                      [this] {
                        if (!isVisible()) return;
                        manager().showMarks();
                        orgDelegate_->reloadInPlace();
                      });
}
