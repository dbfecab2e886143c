#include "contacts/pickers/picker_page.h"

#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/lists/ios7_style_table_view.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"
#include "ui_kit/people/selected_grid_view.h"

void PickerPage::viewDidLoad() {
  ViewController::viewDidLoad();
  const Phone& phone = Phone::shared();
  const QSizeF size(phone.size.width(), phone.applicationFrame().height() - phone.navigationBarHeight -
                                            (isTab() ? phone.tabBarHeight : 0));
  view()->setFrame({QPointF(), size});
  view()->setBackgroundColor(white(245 / 255.0));
  tableView_ = std::make_shared<IOS7StyleTableView>(
      QRectF(0, 0, size.width(), size.height() - (isTab() ? 0 : SelectedGridView::kHeight)),
      TableStyle::kPlain);
  tableView_->setBackgroundColor(view()->backgroundColor());
  tableView_->setTableFooterView(std::make_shared<View>());
  view()->addSubview(tableView_);

  search_ = PersonSearch::make(*this, SearchPersonViewController::kPick);
  search_->controller().hidesNavigationBar = true;
  search_->results().manager = sources_.manager;
  search_->results().didSelectBlock = std::bind_front(&PickerPage::didSelectRow, this);
  setupSearchDelegate();
  if (isTab()) return;

  gridView_ = std::make_shared<SelectedGridView>(size, sources_.manager);
  gridView_->didDeselect = [this] {
    setRightEditBtn();
    tableView_->reloadData();
  };
  view()->addSubview(gridView_);
  editBtn_ = std::make_shared<BugBarButtonItem>(localized("confirm"), [page = weak(this)](BarButtonItem&) {
    const auto alive = page.lock();
    if (alive) alive->manager().notifyDidFinishSelect();
  });
  navigationItem()->setRightItem(editBtn_);
  key_buttons::confirmWith(editBtn_->button());
}

void PickerPage::setupSearchDelegate() {
  search_->setSources(sources_.personFRC, sources_.customGroupFRC, sources_.publicGroupFRC);
}

void PickerPage::viewWillAppear(bool animated) {
  ViewController::viewWillAppear(animated);
  if (gridView_) way_back::setCanDrag(*this, false);  // a drag to the right is for the strip
  manager().showMarks();
  setRightEditBtn();
  tableView_->reloadData();
  if (gridView_) gridView_->reloadData();
  search_->controller().resume();
}

void PickerPage::viewDidAppear(bool animated) {
  ViewController::viewDidAppear(animated);
  if (search_->controller().isActive()) search_->searchBar()->becomeFirstResponder();
}

void PickerPage::viewWillDisappear(bool animated) {
  ViewController::viewWillDisappear(animated);
  if (gridView_) way_back::setCanDrag(*this, true);
}

QString PickerPage::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("back");
}

void PickerPage::toggle(StoredObject* item) {
  if (manager().toggle(item)) showChange(item);
}

void PickerPage::didSelectRow(TableView& table, IndexPath path, StoredObject* item) {
  if (manager().didSelectRow(table, path, item)) showChange(item);
}

void PickerPage::showChange(StoredObject* item) {
  tableView_->reloadData();
  setRightEditBtn();
  if (gridView_) manager().changeGridView(*gridView_, manager().markOf(item).isSelect);
}

void PickerPage::setRightEditBtn() {
  if (editBtn_)
    editBtn_->setTitle(QString("%1(%2)").arg(localized("confirm")).arg(manager().selectedObjs().size()));
}

void PickerPage::reloadAvatars() {
  if (!isVisible()) return;
  tableView_->setNeedsReloadData();
  if (gridView_) gridView_->reloadData();
}

void PickerPage::reloadPerson(qint64 personId) {
  if (!isVisible()) return;
  for (const auto& shown : tableView_->visibleCells()) {
    auto* cell = dynamic_cast<PersonCell*>(shown.get());
    if (cell && cell->person() && cell->person()->personId() == personId) cell->setPerson(cell->person());
  }
}
