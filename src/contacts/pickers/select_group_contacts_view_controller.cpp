#include "contacts/pickers/select_group_contacts_view_controller.h"

#include "contacts/pickers/group_header_view.h"
#include "contacts/pickers/group_type_list_controller.h"
#include "directory/custom_group.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/image_view.h"
#include "store/conversations/public_group_chat.h"
#include "ui_kit/people/person_cell.h"
#include "ui_kit/people/search/person_search.h"
#include "utilities/geometry.h"

namespace {

const QString kCell = "Cell";

// A member's row, which begins further left than those of the tree.
class ChoosePartnerListCell : public PersonCell {
 public:
  ChoosePartnerListCell() : PersonCell(CellStyle::kSubtitle, kCell) { setIsSetSelect(true); }

  void layoutSubviews() override {
    constexpr double kBehindRoleIcon = 24;
    PersonCell::layoutSubviews();
    frame::setX(*imageView(), (level() != 0 ? kBehindRoleIcon : 0) + 10);
    const double left = frame::maxX(*imageView()) + 10, right = frame::minX(*accessoryView()) - 10;
    for (Label* line : {textLabel(), detailTextLabel()}) {
      line->setFrame({left, frame::minY(*line), right - left, line->height()});
    }
  }
};

}  // namespace

SelectGroupContactsViewController::SelectGroupContactsViewController(const PickerSources& sources)
    : PickerPage(sources) {
  setTitle(localized("群组"));
}

void SelectGroupContactsViewController::viewDidLoad() {
  PickerPage::viewDidLoad();
  source_.numberOfSections = [this](TableView&) { return collectSections(); };
  source_.numberOfRows = [this](TableView&, int section) {
    return int(sections_[size_t(section)].persons.size());
  };
  source_.cellForRow = std::bind_front(&SelectGroupContactsViewController::cellForRow, this);
  events_.viewForHeader = [this](TableView&, int section) {
    return viewForHeader(sections_[size_t(section)]);
  };
  events_.heightForFooter = [this](TableView&, int section) { return endsContactGroups(section) ? 10 : 0; };
  events_.viewForFooter = [this](TableView&, int section) {
    return endsContactGroups(section) ? GroupTypeListController::makeFooterView() : nullptr;
  };
  events_.didSelectRow = [this](TableView& table, IndexPath path) {
    didSelectRow(table, path, sections_[size_t(path.section)].persons.value(path.row));
  };
  TableView& table = *tableView();
  table.setRowHeight(50);
  table.setSectionHeaderHeight(GroupHeaderView::kHeight);
  table.setTableHeaderView(search().searchBar());
  table.setDelegate(delegateOf(this, &SelectGroupContactsViewController::events_));
  table.setDataSource(delegateOf(this, &SelectGroupContactsViewController::source_));
  watch_ =
      StoreWatch({StoreWatch::of<CustomGroup>({"name", "orderId", "members"}),
                  StoreWatch::of<PublicGroupChat>({"name", "chatState", "partners", "creater", "admins"}),
                  StoreWatch::of<Person>({"name", "remark", "personState"})},
                 [this] { tableView()->setNeedsReloadData(); });
}

int SelectGroupContactsViewController::collectSections() {
  sections_.clear();
  const auto add = [this](bool isPublic, bool isOpen, const auto& groups) {
    sections_.push_back({isPublic});
    if (!isOpen) return;
    for (auto* group : groups.objects()) {
      sections_.push_back({isPublic, group, group->open ? group->sortedPersons() : QList<Person*>()});
    }
  };
  add(false, zuOpen_, *sources_.customGroupFRC);
  add(true, qunOpen_, *sources_.publicGroupFRC);
  return int(sections_.size());
}

bool SelectGroupContactsViewController::endsContactGroups(int section) const {
  return !sections_[size_t(section)].isPublic && sections_[size_t(section) + 1].isPublic;
}

std::shared_ptr<View> SelectGroupContactsViewController::viewForHeader(const Section& section) {
  std::shared_ptr<GroupHeaderView> header;
  bool* isOpen = section.isPublic ? &qunOpen_ : &zuOpen_;
  if (StoredObject* group = section.group) {
    isOpen = &dynamic_cast<MemberSection&>(*group).open;
    header = section.isPublic ? std::make_shared<GroupHeaderView>(
                                    "blue122/group_icon_4", static_cast<PublicGroupChat*>(group)->name())
                              : std::make_shared<GroupHeaderView>("blue122/group_icon_3",
                                                                  static_cast<CustomGroup*>(group)->name());
    const auto mark = manager().markOf(group);
    header->setRightButton(mark.isSelectAble, mark.isSelect, [page = weak(this), group](Control&) {
      if (const auto alive = page.lock()) alive->toggle(group);
    });
  } else {
    header = std::make_shared<GroupHeaderView>(*isOpen ? "blue122/triangle_m_b" : "blue122/triangle_m_r",
                                               localized(section.isPublic ? "群" : "联系组"));
  }
  header->addAction(ControlEvent::kTouchUpInside, [page = weak(this), isOpen](Control&) {
    const auto alive = page.lock();
    if (!alive) return;
    *isOpen = !*isOpen;
    alive->tableView()->reloadData();
  });
  return header;
}

std::shared_ptr<TableViewCell> SelectGroupContactsViewController::cellForRow(TableView& table,
                                                                             IndexPath path) const {
  const Section& section = sections_[size_t(path.section)];
  Person* person = section.persons[path.row];
  auto cell = table.dequeue<ChoosePartnerListCell>(kCell);
  if (!cell) cell = std::make_shared<ChoosePartnerListCell>();
  const auto* publicGroup = dynamic_cast<PublicGroupChat*>(section.group);
  cell->setPerson(person);
  cell->setLevel(publicGroup ? person->publicGroupStateInGroupChat(publicGroup) : 0);
  const auto mark = manager().markOf(person);
  cell->setIsSelectAble(mark.isSelectAble);
  cell->setIsSelect(mark.isSelect);
  return cell;
}
