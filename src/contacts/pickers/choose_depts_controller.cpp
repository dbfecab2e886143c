#include "contacts/pickers/choose_depts_controller.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "platform/base/localized.h"
#include "platform/views/bars/navigation_item.h"
#include "platform/views/controls/button.h"
#include "platform/views/controls/key_buttons.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "store/account/account_store.h"
#include "ui_kit/navigation/bug_bar_button_item.h"
#include "ui_kit/navigation/way_back.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

namespace {

std::shared_ptr<View> makeTableHeader(double width) {
  const auto header = std::make_shared<View>(QRectF(0, 0, width, 42));
  const auto icon = std::make_shared<ImageView>(images::pngImageNamed("blue122/organi_icon"));
  icon->setCenter({17, 22});
  const auto title = std::make_shared<Label>(QRectF(frame::maxX(*icon) + 7, 11, width - 40, 22));
  title->setFont(Font::system(18));
  title->setText(localized("组织结构"));
  const auto line = std::make_shared<View>(QRectF(0, 41.5, width, 0.5));
  line->setBackgroundColor(white(200 / 255.0));
  header->addSubview(icon);
  header->addSubview(title);
  header->addSubview(line);
  return header;
}

// The node, the departments below it, and what it stands in.
QList<DirectoryNode*> lineageOf(DirectoryNode* node) {
  QList<DirectoryNode*> nodes{node};
  const auto* domain = dynamic_cast<Domain*>(node);
  for (auto* below :
       domain ? domain->getDepartmentArrayAll() : static_cast<Department*>(node)->allSubDepts()) {
    nodes.append(below);
  }
  for (auto* above = node->fatherNode(); above; above = above->fatherNode()) nodes.append(above);
  return nodes;
}

}  // namespace

ChooseDeptsController::ChooseDeptsController(const DepartmentPicker& picker)
    : IOS7StyleTableViewController(TableStyle::kPlain),
      picker_(picker),
      selectedDepts_(picker.superRecvDepts) {
  setTitle(localized("选择可见范围"));
}

void ChooseDeptsController::viewDidLoad() {
  IOS7StyleTableViewController::viewDidLoad();
  confirmButton_ =
      std::make_shared<BugBarButtonItem>(localized("confirm"), [this](BarButtonItem&) { confirm(); });
  navigationItem()->setRightItem(confirmButton_);
  key_buttons::confirmWith(confirmButton_->button());

  domains_ = accountStore().live<Domain>({"name = %@", Accountx::currentDomain()}, "orderId");
  for (auto* domain : domains_->objects()) {
    for (auto* department : domain->getDepartmentArrayAll()) department->open = false;
  }
  watch_ = StoreWatch({StoreWatch::of<Department>({"name", "account", "state", "parentDepartment", "domain"}),
                       StoreWatch::of<Domain>({"name", "showName", "state"})},
                      [this] { tableView()->setNeedsReloadData(); });

  source_.numberOfSections = [this](TableView&) { return collectNodes(); };
  source_.numberOfRows = [](TableView&, int) { return 0; };
  events_.heightForHeader = [this](TableView&, int section) {
    return section == 0 && domains_->count() < 2 ? 0 : SectionView::kHeight;
  };
  events_.viewForHeader = [this](TableView&, int section) { return viewForHeader(nodes_[size_t(section)]); };
  headerAnswers_.sectionViewIndentationLevel = [this](SectionView& header) {
    const auto* department = dynamic_cast<Department*>(header.deptOrDomain());
    return department ? double(department->parentDepts().size() + (domains_->count() >= 2)) : 0;
  };
  headerAnswers_.sectionViewSelected = [this](SectionView& header) {
    auto* node = static_cast<DirectoryNode*>(header.deptOrDomain());
    if (node->subDepts().isEmpty()) return;
    node->open = !node->open;
    tableView()->reloadData();
  };
  headerAnswers_.sectionViewRightButtonPressed = [this](SectionView& header) {
    toggle(static_cast<DirectoryNode*>(header.deptOrDomain()));
  };
  tableView()->setSeparatorStyle(SeparatorStyle::kNone);
  tableView()->setTableHeaderView(makeTableHeader(tableView()->width()));
}

void ChooseDeptsController::viewWillAppear(bool animated) {
  IOS7StyleTableViewController::viewWillAppear(animated);
  clearMarks();
  for (auto* node : std::as_const(selectedDepts_)) node->setSelectAllDept(true);
  showChoice();
  way_back::setCanDrag(*this, false);
}

void ChooseDeptsController::viewWillDisappear(bool animated) {
  IOS7StyleTableViewController::viewWillDisappear(animated);
  clearMarks();
  way_back::setCanDrag(*this, true);
}

QString ChooseDeptsController::sbNavBackTitleForController(SBNavigationController&, ViewController&) {
  return localized("back");
}

int ChooseDeptsController::collectNodes() {
  nodes_.clear();
  if (domains_->count() == 1) domains_->at(0)->open = true;
  for (auto* domain : domains_->objects()) collect(domain);
  return int(nodes_.size());
}

void ChooseDeptsController::collect(DirectoryNode* node) {
  nodes_.push_back(node);
  if (!node->open) return;
  for (auto* department : node->sortedSubDepartments()) collect(department);
}

std::shared_ptr<View> ChooseDeptsController::viewForHeader(DirectoryNode* node) {
  const auto header = std::make_shared<SectionView>();
  header->delegate = delegateOf(this, &ChooseDeptsController::headerAnswers_);
  header->showNode(*node);
  header->setRightLabelString({});
  header->setIsSetSelect(true);
  header->setIsSelectAble(true);
  header->setIsSelect(node->isSelect);
  return header;
}

void ChooseDeptsController::toggle(DirectoryNode* node) {
  const bool isSelect = !node->isSelect;
  const auto lineage = lineageOf(node);
  QSet<DirectoryNode*> chosen(selectedDepts_.cbegin(), selectedDepts_.cend());
  node->setSelectAllDept(isSelect, &chosen);
  if (dynamic_cast<Domain*>(node)) {
    // With those departments that the tree doesn't show.
    const QSet all(lineage.cbegin(), lineage.cend());
    chosen = isSelect ? chosen + all : chosen - all;
  } else if (isSelect) {
    node->setSelectALLOfParenYes(&chosen);
  } else {
    node->setSelectALLOfParen(false, &chosen);
  }
  selectedDepts_.removeIf([&chosen](DirectoryNode* each) { return !chosen.remove(each); });
  for (auto* each : lineage) {
    if (chosen.contains(each)) selectedDepts_.append(each);
  }
  showChoice();
}

void ChooseDeptsController::showChoice() {
  confirmButton_->setEnabled(!selectedDepts_.isEmpty());
  tableView()->reloadData();
}

void ChooseDeptsController::clearMarks() {
  for (auto* domain : domains_->objects()) {
    for (auto* node : lineageOf(domain)) node->isSelect = false;
  }
}

void ChooseDeptsController::confirm() {
  const auto kept = ref(this);
  if (picker_.didConfirm) picker_.didConfirm(selectedDepts_);
  way_back::pop(*this);
}
