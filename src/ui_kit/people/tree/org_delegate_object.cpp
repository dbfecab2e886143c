#include "ui_kit/people/tree/org_delegate_object.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/head_counts.h"
#include "directory/person.h"
#include "platform/base/localized.h"
#include "platform/objects/live_results.h"
#include "platform/views/controls/control.h"
#include "platform/views/text/label.h"
#include "platform/views/tree/color.h"
#include "platform/views/tree/image_view.h"
#include "platform/views/tree/phone.h"
#include "ui_kit/people/person_popup.h"
#include "utilities/geometry.h"
#include "utilities/images.h"

std::shared_ptr<ORGDelegateObject> ORGDelegateObject::withTableView(TableView& table,
                                                                    const std::shared_ptr<LiveList>& domains,
                                                                    Person* chatPerson) {
  auto source = std::make_shared<ORGDelegateObject>();
  source->chatPerson = chatPerson;
  source->takeOver(table, domains);
  return source;
}

ORGDelegateObject::ORGDelegateObject() {
  source_.numberOfSections = [this](TableView&) { return collectSections(); };
  source_.numberOfRows = [this](TableView&, int section) {
    return sectionAt(section) ? int(sectionAt(section)->persons.size()) : 0;
  };
  source_.objectForRow = [this](TableView&, IndexPath path) { return itemAtIndexPath(path); };
  events_.heightForHeader = [this](TableView&, int section) { return heightForHeader(section); };
  events_.viewForHeader = [this](TableView&, int section) { return viewForHeader(section); };
  events_.indentationLevelForRow = [this](TableView&, IndexPath path) { return levelOfRow(path); };
  events_.didSelectRow = std::bind_front(&ORGDelegateObject::didSelectRow, this);
  sectionDelegateObject_->sectionViewIndentationLevel = [this](SectionView& header) {
    return levelOfHeader(header.deptOrDomain());
  };
  sectionDelegateObject_->sectionViewRightButtonPressed = [this](SectionView& header) {
    if (sectionViewRightButtonPressed) sectionViewRightButtonPressed(header);
  };
  counts_ = HeadCounts::make([this] {
    for (const auto& made : headers_) {
      if (const auto header = made.lock()) showCount(*header);
    }
  });
  watch_ = StoreWatch(
      {StoreWatch::of<Person>({"name", "remark", "headPic", "personState", "department", "domain"}),
       StoreWatch::of<Department>({"name", "account", "state", "parentDepartment", "domain"}),
       StoreWatch::of<Domain>({"name", "showName", "orderId", "state"})},
      [this] { reloadInPlace(); });
  pictures_ = StoreWatch({StoreWatch::of<Person>({"lAvatarTime"})}, [this] { reloadPersons(); });
}

// Sections and rows.

int ORGDelegateObject::collectSections() {
  sections_.clear();
  showsDomainName_ = needShowDomainName();
  if (hasTopLevel && !topLevelOpen) return 1;
  const auto domains = frc();
  for (int i = 0; i < domains->count(); ++i) {
    auto* const domain = static_cast<Domain*>(domains->objectAt(i));
    // Nobody could open it again: it has no header.
    if (domains->count() == 1) domain->open = true;
    collect(domain);
  }
  return firstNodeSection() + int(sections_.size());
}

void ORGDelegateObject::collect(DirectoryNode* node) {
  sections_.push_back({node, node->open ? node->leafNodes() : QList<Person*>()});
  if (!node->open) return;
  for (Department* department : node->sortedSubDepartments()) collect(department);
}

const ORGDelegateObject::Section* ORGDelegateObject::sectionAt(int section) const {
  const auto index = size_t(section - firstNodeSection());
  return index < sections_.size() ? &sections_[index] : nullptr;
}

Person* ORGDelegateObject::itemAtIndexPath(IndexPath path) const {
  const Section* const section = sectionAt(path.section);
  return section ? section->persons.value(path.row) : nullptr;
}

bool ORGDelegateObject::needShowDomainName() const {
  const auto domains = frc();
  if (domains->count() < 2) return false;
  for (int i = 0; i < domains->count(); ++i) {
    const auto* domain = static_cast<Domain*>(domains->objectAt(i));
    if (domain->name() == Accountx::currentDomain()) return domain->state() & kStateGranted;
  }
  return false;
}

std::shared_ptr<TableViewCell> ORGDelegateObject::configureCell(std::shared_ptr<TableViewCell> cell,
                                                                IndexPath path) {
  Person* const person = itemAtIndexPath(path);
  if (!person || !configureCellBlock) return nullptr;
  return configureCellBlock(std::move(cell), person, {path.section - firstNodeSection(), path.row});
}

int ORGDelegateObject::levelOfRow(IndexPath path) const {
  const Person* const person = itemAtIndexPath(path);
  const Department* const department = person ? person->department() : nullptr;
  return (showsDomainName_ ? 2 : 1) + (department ? int(department->parentDepts().size()) : 0);
}

void ORGDelegateObject::didSelectRow(TableView& table, IndexPath path) {
  if (didSelectCellBlock) return didSelectCellBlock(path);
  table.deselectRow(path, true);
  Person* const person = itemAtIndexPath(path);
  if (!person || person->isGone()) return;
  const bool isUser = person->personId() == Accountx::currentAccount()->personId();
  if (isUser || !isSendBusinessCard || !chatPerson) {
    person_popup::show(person);
  } else if (person->personId() != chatPerson->personId()) {
    person_popup::confirmBusinessCard(person, *chatPerson);
  }
}

// Headers.

double ORGDelegateObject::heightForHeader(int section) const {
  const Section* const shown = sectionAt(section);
  if (!shown) return SectionView::kHeight;
  if (section == firstNodeSection() && !showsDomainName_) return 0;
  const bool isHidden = !(shown->node->state() & kStateOpen) && Accountx::currentAccount()->mode() == 2;
  return isHidden ? 0 : SectionView::kHeight;
}

double ORGDelegateObject::levelOfHeader(const StoredObject* node) const {
  const auto* department = dynamic_cast<const Department*>(node);
  if (!department) return 0;
  double level = showsDomainName_ ? 2 : 1;
  for (const Department* parent : department->parentDepts()) {
    if (!(parent->state() & kStateGranted)) break;
    ++level;
  }
  return level;
}

std::shared_ptr<View> ORGDelegateObject::viewForHeader(int section) {
  if (hasTopLevel && section == 0) return topLevelView();
  if (viewForHeaderBlock) return viewForHeaderBlock(section - firstNodeSection());
  if (!sectionAt(section)) return nullptr;
  DirectoryNode* const node = sectionAt(section)->node;
  const auto header = std::make_shared<SectionView>();
  header->delegate = sectionDelegateObject_;
  header->setTag(section - firstNodeSection());
  header->showNode(*node);
  if (isSelectAble) {
    header->setIsSetSelect(true);
    header->setIsSelectAble(node->isSelectAble());
    header->setIsSelect(node->isSelected());
  }
  showCount(*header);
  std::erase_if(headers_, [](const auto& made) { return made.expired(); });
  headers_.push_back(header);
  return header;
}

void ORGDelegateObject::showCount(SectionView& header) const {
  const auto count = counts_->of(*static_cast<DirectoryNode*>(header.deptOrDomain()));
  header.setRightLabelString(count ? QString::number(*count) : QString());
}

std::shared_ptr<View> ORGDelegateObject::topLevelView() {
  if (topLevelView_) return topLevelView_;
  constexpr double kHeight = SectionView::kHeight;
  const double width = Phone::shared().applicationFrame().width();
  const auto row = std::make_shared<Control>(QRectF(0, 0, width, kHeight));
  row->setBackgroundColor(Qt::white);
  const auto icon = std::make_shared<ImageView>(images::pngImageNamed("blue122/organi_icon"));
  frame::setOrigin(*icon, {12, (kHeight - icon->height()) / 2});
  const double left = frame::maxX(*icon) + 9;
  const auto title = std::make_shared<Label>(QRectF(left, 0, width - left, kHeight));
  title->setFont(Font::system(18));
  title->setText(localized("组织结构"));
  const auto line = std::make_shared<View>(QRectF(0, kHeight - 0.5, width, 0.5));
  line->setBackgroundColor(rgb(200, 199, 204));
  row->addSubview(icon);
  row->addSubview(title);
  row->addSubview(line);
  row->addAction(ControlEvent::kTouchUpInside, [this, alive = weak_from_this()](Control&) {
    if (alive.expired()) return;
    topLevelOpen = !topLevelOpen;
    reloadTableView();
  });
  return topLevelView_ = row;
}

// Changes.

void ORGDelegateObject::controllerDidChangeContent(LiveList& frc) {
  reloadInPlace();
  const auto table = tableView();
  if (table && frcDidChangeBlock) frcDidChangeBlock(*table, frc);
}

void ORGDelegateObject::reloadDirectory() {
  counts_->recount();
  reloadInPlace();
}

void ORGDelegateObject::reloadInPlace() {
  const auto table = tableView();
  if (!table || table->dataSource().lock().get() != &source_) return;
  // Everything in view, from the top: the first that is still there afterwards keeps its place.
  struct Anchor {
    const DirectoryNode* node;
    Person* person;
    double distance;
  };
  std::vector<Anchor> anchors;
  const QRectF inView = table->bounds();
  const auto rows = inView.top() > 0 ? table->indexPathsForVisibleRows() : std::vector<IndexPath>();
  for (int section = firstNodeSection(); inView.top() > 0 && sectionAt(section); ++section) {
    const double top = table->rectForSection(section).top();
    if (top > inView.bottom()) break;
    const DirectoryNode* const node = sectionAt(section)->node;
    if (top >= inView.top()) anchors.push_back({node, nullptr, top - inView.top()});
    for (const IndexPath& path : rows) {
      if (path.section != section) continue;
      anchors.push_back({node, itemAtIndexPath(path), table->rectForRow(path).top() - inView.top()});
    }
  }
  table->reloadData();
  for (const Anchor& anchor : anchors) {
    const auto found = std::find_if(sections_.begin(), sections_.end(),
                                    [&](const Section& each) { return each.node == anchor.node; });
    if (found == sections_.end()) continue;
    const IndexPath path{firstNodeSection() + int(found - sections_.begin()),
                         int(found->persons.indexOf(anchor.person))};
    if (anchor.person && path.row < 0) continue;
    const double top = (anchor.person ? table->rectForRow(path) : table->rectForSection(path.section)).top();
    table->shiftContentOffset(table->restingOffset({0, top - anchor.distance}) - table->contentOffset());
    return;
  }
}
