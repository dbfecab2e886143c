#include "contacts/lists/all_person_controller.h"

#include "directory/directory_lists.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/tree/color.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/persons_delegate_object.h"
#include "ui_kit/people/search/person_search.h"

std::shared_ptr<AllPersonController> AllPersonController::withPersons(std::shared_ptr<LiveList> persons) {
  auto screen = std::make_shared<AllPersonController>();
  screen->personFRC_ = persons ? std::move(persons) : directory_lists::persons();
  screen->setTitle(localized("全部联系人"));
  return screen;
}

void AllPersonController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setTableFooterView(std::make_shared<View>());
  refresh_.emplace(table);
  search_ = PersonSearch::make(*this, SearchPersonViewController::kBrowse);
  search_->didChangeActive = [this](bool isActive) { dataSource_->setIndexTitleHidden(isActive); };
  search_->setSources(personFRC_);
  table.setTableHeaderView(search_->searchBar());
  dataSource_ = PersonsDelegateObject::withTableView(table, personFRC_);
  dataSource_->configureCellBlock = PersonCell::configCell(true);
  dataSource_->refreshView = refresh_->view();
}

void AllPersonController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  reloadPersonFrc();
  refresh_->autoRefreshForDropDown(true);
}

void AllPersonController::reloadPersonFrc() {
  const Predicate visible = directory_lists::visiblePersons();
  if (!isViewLoaded() || personFRC_->predicate() == visible) return;
  TableView& table = *tableView();
  std::map<IndexPath, StoredObject*> inView;
  for (const IndexPath& path : table.indexPathsForVisibleRows())
    inView[path] = dataSource_->itemAtIndexPath(path);
  directory_lists::filter(*personFRC_, visible);
  search_->setSources(personFRC_);
  table.reloadAfterMoves([&](IndexPath path) -> std::optional<IndexPath> {
    const auto former = inView.find(path);
    const int index = former == inView.end() ? -1 : personFRC_->indexOf(former->second);
    if (index < 0) return std::nullopt;
    const auto& sections = personFRC_->sections();
    int section = 0;
    while (sections[section].first + sections[section].count <= index) ++section;
    return IndexPath{section, index - sections[section].first};
  });
}

void AllPersonController::reloadAvatars() {
  if (isViewLoaded()) dataSource_->reloadPersons();
}

void AllPersonController::reloadPerson(qint64 personId) {
  if (isViewLoaded()) dataSource_->reloadPersons(personId);
}

void AllPersonController::refreshDidBegin() {
  if (isViewLoaded()) refresh_->autoRefreshForDropDown(isVisible());
}

void AllPersonController::refreshDidEnd(bool succeeded) {
  if (isViewLoaded()) refresh_->refreshDidEnd(succeeded);
}
