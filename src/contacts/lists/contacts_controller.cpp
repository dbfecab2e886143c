#include "contacts/lists/contacts_controller.h"

#include "api/accountx.h"
#include "api/router.h"
#include "contacts/groups/yw_group_contacts_view_controller.h"
#include "contacts/lists/all_person_controller.h"
#include "contacts/lists/contacts_guide.h"
#include "contacts/pickers/group_type_list_controller.h"
#include "contacts/search/search_contacts_manager_controller.h"
#include "directory/custom_group.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/live_results.h"
#include "platform/views/bars/bar_button_item.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controllers/tab_bar_controller.h"
#include "platform/views/tree/color.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/tree/org_delegate_object.h"
#include "utilities/images.h"

std::shared_ptr<ContactsController> ContactsController::make() {
  auto screen = std::make_shared<ContactsController>();
  screen->setTitle(localized("联系人"));
  return screen;
}

std::shared_ptr<ContactsController> ContactsController::withBusinessCardFor(Person* partner) {
  auto screen = make();
  screen->partners_ = partner;
  return screen;
}

void ContactsController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setTableFooterView(std::make_shared<View>());
  refresh_.emplace(table);
  search_ = PersonSearch::make(*this, SearchPersonViewController::kBrowse);
  setUpGroupRows();

  domainFRC_ = directory_lists::domains();
  personFRC_ = directory_lists::persons();
  customGroupFRC_ = directory_lists::customGroups();
  orgDelegate_ = ORGDelegateObject::withTableView(table, domainFRC_, partners_);
  orgDelegate_->isSendBusinessCard = partners_;
  orgDelegate_->hasTopLevel = true;
  orgDelegate_->refreshView = refresh_->view();
  orgDelegate_->configureCellBlock = PersonCell::configCell(false);
  orgDelegate_->frcDidChangeBlock = [this, known = domainFRC_->count()](TableView&,
                                                                        LiveList& domains) mutable {
    if (std::exchange(known, domains.count()) < 2) openFirstDomain();
    setupFrc();
  };

  functionItem_ = std::make_shared<BarButtonItem>(
      images::pngImageNamed("blue122/plus_icon"), images::pngImageNamed("blue122/plus_icon_a"),
      [](BarButtonItem&) { router::push(SearchContactsManagerController::make()); });
}

void ContactsController::setUpGroupRows() {
  groupRowAnswers_.heightForRow = [](TableView&, IndexPath) { return 44.0; };
  groupRowAnswers_.didSelectRow = [this](TableView& rows, IndexPath path) {
    openGroupRow(path.row);
    rows.deselectRow(path, true);
  };
  gtlController_ = std::make_shared<GroupTypeListController>(!partners_, false);
  gtlController_->tableView()->setDelegate(delegateOf(this, &ContactsController::groupRowAnswers_));
  addChildViewController(gtlController_);
  gtlController_->tableView()->setTableHeaderView(search_->searchBar());
  gtlController_->setTableViewFooterText("");
  tableView()->setTableHeaderView(gtlController_->view());
}

void ContactsController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  setupFrc();
  openFirstDomain();
  if (TabBarController* const tabs = tabBarController()) {
    tabs->navigationItem()->setLeftItem(nullptr);
    tabs->navigationItem()->setTitleView(nullptr);
    tabs->navigationItem()->setRightItem(functionItem_);
    tabs->setTitle(title());
  }
  refresh_->autoRefreshForDropDown(true);
  gtlController_->tableView()->reloadData();
  contacts_guide::showOnce();
}

void ContactsController::viewDidAppear(bool animated) {
  IOS7StyleTableViewController::viewDidAppear(animated);
  // The list of all contacts is one tap away.
  personFRC_->fetchLater(ThreadManager::getInstance().otherOperQueue());
}

void ContactsController::setupFrc() {
  if (const auto all = allPersonsController_.lock()) all->reloadPersonFrc();
  directory_lists::filter(*personFRC_);
  publicGroupFRC_ = directory_lists::publicGroups();  // at the first login there was no user yet
  search_->setSources(personFRC_, customGroupFRC_, publicGroupFRC_);
}

void ContactsController::openFirstDomain() {
  if (Domain* const first = domainFRC_->at(0)) first->open = true;
  orgDelegate_->reloadInPlace();
}

void ContactsController::openGroupRow(int row) {
  if (partners_ || row == 2) {
    const auto all = AllPersonController::withPersons(personFRC_);
    allPersonsController_ = all;
    return router::push(all);
  }
  const auto groups = std::make_shared<YWGroupContactsViewController>(
      row == 0 ? YWGroupContactsViewController::kPublicGroups : YWGroupContactsViewController::kCustomGroups);
  router::push(groups);
}

void ContactsController::reloadRows() {
  if (!isViewLoaded() || Accountx::currentDomain().isEmpty()) return;
  setupFrc();
  for (Domain* domain : domainFRC_->objects()) domain->dropSortedSubDepartments();
  orgDelegate_->reloadDirectory();
  if (isVisible()) personFRC_->fetchLater(ThreadManager::getInstance().otherOperQueue());
}

void ContactsController::reloadAvatars() {
  if (isViewLoaded()) orgDelegate_->reloadPersons();
}

void ContactsController::reloadPerson(qint64 personId) {
  if (isViewLoaded()) orgDelegate_->reloadPersons(personId);
}

void ContactsController::refreshDidBegin() {
  if (isViewLoaded()) refresh_->autoRefreshForDropDown(isVisible());
}

void ContactsController::refreshDidEnd(bool succeeded) {
  if (!isViewLoaded()) return;
  reloadRows();
  refresh_->refreshDidEnd(succeeded);
}

void ContactsController::tabPressedAgain() { search_->controller().setActive(false); }
