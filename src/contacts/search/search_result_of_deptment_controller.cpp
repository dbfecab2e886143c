#include "contacts/search/search_result_of_deptment_controller.h"

#include "api/router.h"
#include "directory/department.h"
#include "directory/person.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/phone.h"
#include "store/account/account_store.h"
#include "ui_kit/people/account_line.h"

std::shared_ptr<SearchResultOfDeptmentController> SearchResultOfDeptmentController::withDept(
    Department* department) {
  auto screen = std::make_shared<SearchResultOfDeptmentController>();
  screen->deptment_ = department;
  screen->setTitle(department->name());
  return screen;
}

void SearchResultOfDeptmentController::viewDidLoad() {
  CurrentScreen::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setSeparatorInset(0);
  table.setRowHeight(55);
  table.setTableFooterView(std::make_shared<View>());
  const QRectF whole = Phone::shared().applicationFrame();
  resultLabel_ =
      std::make_shared<Label>(QRectF((whole.width() - 100) / 2, (whole.height() - 22) / 2 - 44, 100, 22));
  resultLabel_->setFont(Font::system(18));
  resultLabel_->setTextColor(white(0.5));
  resultLabel_->setAlignment(TextAlignment::kCenter);
  resultLabel_->setText(localized("无部门成员"));
  table.addSubview(resultLabel_);

  source_.numberOfRows = [this](TableView&, int) { return int(members_.size()); };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    auto cell = table.dequeueReusableCell("Cell");
    if (!cell) cell = std::make_shared<TableViewCell>(CellStyle::kValue1, "Cell");
    cell->setBackgroundColor(Qt::white);
    cell->setSelectionStyle(CellSelectionStyle::kNone);
    cell->textLabel()->setFont(Font::system(18));
    cell->textLabel()->setText(nameWithAccountOf(*members_[path.row]));
    return cell;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    table.deselectRow(path, false);
    router::openPersonCard(members_[path.row]);
  };
  watch_ = StoreWatch({StoreWatch::of<Person>({"name", "personState", "department"})},
                      [this] { reloadMembers(); });
  reloadMembers();
}

void SearchResultOfDeptmentController::reloadMembers() {
  members_ = deptment_->sortedPersons();
  resultLabel_->setHidden(!members_.isEmpty());
  tableView()->reloadData();
}
