#include "chat/forward/transmit_sections_controller.h"

#include "directory/member_section.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/lists/table_view_cell.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/view.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/yw_selected_manager.h"

TransmitSectionsController::TransmitSectionsController(std::shared_ptr<YWSelectedManager> manager)
    : IOS7StyleTableViewController(TableStyle::kPlain), manager_(std::move(manager)) {}

QList<Person*> TransmitSectionsController::membersOf(StoredObject* section) {
  const auto* members = dynamic_cast<MemberSection*>(section);
  return members ? members->sortedPersons() : QList<Person*>();
}

Person* TransmitSectionsController::personAt(IndexPath path) const {
  return membersOf(sections_->objectAt(path.section)).value(path.row);
}

void TransmitSectionsController::show(std::shared_ptr<LiveList> sections) {
  sections_ = std::move(sections);
  changes_.didChangeContent = [this] { reload(); };
  sections_->delegate = delegateOf(this, &TransmitSectionsController::changes_);
}

void TransmitSectionsController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  TableView& table = *tableView();
  table.setBackgroundColor(white(245 / 255.0));
  table.setRowHeight(56);
  table.setSectionHeaderHeight(SectionView::kHeight);
  table.setTableFooterView(std::make_shared<View>());
  source_.numberOfSections = [this](TableView&) { return sections_ ? sectionCount() : 0; };
  source_.numberOfRows = [this](TableView&, int index) {
    StoredObject* section = sections_->objectAt(index);
    return section && isOpen(*section) ? int(membersOf(section).size()) : 0;
  };
  source_.cellForRow = [this](TableView& table, IndexPath path) {
    Person* person = personAt(path);
    if (!person) return std::make_shared<TableViewCell>();
    return PersonCell::configSelectedCell(false, manager_)(table.dequeueReusableCell(PersonCell::kIdentifier),
                                                           person, path);
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    manager_->didSelectRow(table, path, personAt(path));
  };
  events_.viewForHeader = [this](TableView&, int index) -> std::shared_ptr<View> {
    StoredObject* section = sections_->objectAt(index);
    if (!section) return nullptr;
    const auto header = std::make_shared<SectionView>();
    header->delegate = delegateOf(this, &TransmitSectionsController::headers_);
    header->setDeptOrDomain(section);
    header->setOpen(isOpen(*section));
    header->setRightLabelString(QString::number(membersOf(section).size()));
    header->setIsSetSelect(true);
    dress(*header);
    return header;
  };
  headers_.sectionViewSelected = [this](SectionView& header) {
    headerTapped(*header.deptOrDomain());
    reload();
  };
  headers_.sectionViewRightButtonPressed = [this](SectionView& header) {
    if (header.isSelectAble()) markPressed(header);
    reload();
  };
}

void TransmitSectionsController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  manager_->showMarks();
  reload();
}
