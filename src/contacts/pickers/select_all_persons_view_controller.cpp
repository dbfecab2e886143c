#include "contacts/pickers/select_all_persons_view_controller.h"

#include "directory/person.h"
#include "platform/base/localized.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/persons_delegate_object.h"
#include "ui_kit/people/search/person_search.h"

SelectAllPersonsViewController::SelectAllPersonsViewController(const PickerSources& sources)
    : PickerPage(sources) {
  setTitle(localized("全部联系人"));
}

void SelectAllPersonsViewController::viewDidLoad() {
  PickerPage::viewDidLoad();
  tableView()->setTableHeaderView(search().searchBar());
  tableViewDelegate_ = PersonsDelegateObject::withTableView(*tableView(), sources_.personFRC);
  tableViewDelegate_->configureCellBlock = PersonCell::configSelectedCell(true, sources_.manager);
  tableViewDelegate_->didSelectCellBlock = [this](IndexPath path) {
    didSelectRow(*tableView(), path, tableViewDelegate_->itemAtIndexPath(path));
  };
  search().didChangeActive = [this](bool isActive) { tableViewDelegate_->setIndexTitleHidden(isActive); };
}
