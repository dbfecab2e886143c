#include "ui_kit/people/yw_selected_manager.h"

#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/base/delegate.h"
#include "platform/base/localized.h"
#include "platform/views/lists/grid_view.h"
#include "platform/views/lists/table_view.h"
#include "platform/views/tree/image_view.h"
#include "ui_kit/cells/cell_look.h"
#include "ui_kit/status/hp_progress_hud.h"
#include "utilities/images.h"

#include <algorithm>
#include <map>

namespace {

constexpr qsizetype kMostFadedOut = 10;  // more leave the strip without a movement
const QString kFace = "face";

class FaceCell : public GridCell {
 public:
  FaceCell() : GridCell(kFace) {
    cells::roundFace(*picture, picture->width());
    addSubview(picture);
  }
  const std::shared_ptr<ImageView> picture = std::make_shared<ImageView>(QRectF(0, 0, 35, 35));
};

DirectoryNode* holderOf(const Person& person) {
  if (auto* department = person.department()) return department;
  return person.domain();
}

int depthOf(const DirectoryNode* node) { return node ? 1 + depthOf(node->fatherNode()) : 0; }

QList<Person*> someLeafNodes(const DirectoryNode& node) {
  return node.state() & kStateGranted ? node.somePersons() : QList<Person*>();
}

bool hasPersons(const DirectoryNode* node) {
  return !someLeafNodes(*node).isEmpty() || std::ranges::any_of(node->subtreeNodes(), hasPersons);
}

// There is somebody in or below it, and all of them are marked. Those below it are up to date.
bool isAllMarked(const DirectoryNode& node) {
  const auto isMarked = [&node](Person* each) { return node.selectedNodes.contains(each); };
  const auto isComplete = [](Department* each) { return each->isSelected() || !hasPersons(each); };
  return std::ranges::all_of(someLeafNodes(node), isMarked) &&
         std::ranges::all_of(node.subtreeNodes(), isComplete) &&
         std::ranges::all_of(node.leafNodes(), isMarked) && hasPersons(&node);
}

}  // namespace

YWSelectedDelegate::Question YWSelectedDelegate::withinLimit(const QString& textKey) {
  return [textKey](YWSelectedManager& manager, const Persons& persons) {
    if (!manager.isOutOfLimitAfterAddCount(persons.size())) return true;
    HPProgressHUD::showErrorWithStatus(localized(textKey) + QString::number(manager.selectedLimit) +
                                       localized("person") + "！");
    return false;
  };
}

YWSelectedManager::YWSelectedManager() : gridSource_(std::make_shared<GridDataSource>()) {
  gridSource_->numberOfItems = [this](GridView&) { return int(selectedObjs_.size()) + !isReachLimit(); };
  gridSource_->cellForItem = [this](GridView& grid, int item) {
    auto cell = grid.dequeue<FaceCell>(kFace);
    if (!cell) cell = std::make_shared<FaceCell>();
    const Person* person = selectedObjs_.value(item);
    cell->picture->setImage(person ? person->avatar() : images::pngImageNamed("blue122/select_no"));
    return cell;
  };
}

YWSelectedManager::~YWSelectedManager() { dropMarks(); }

void YWSelectedManager::setIgnoreObjs(const Persons& persons) {
  dropMarks();
  ignoreObjs_ = {persons.begin(), persons.end()};
  ignoreObjs_.remove(nullptr);
  showMarks();
}

qint64 YWSelectedManager::currentSelectedCount() const {
  return selectedObjs_.size() + (ignoreDefaultSelect ? ignoreObjs_.size() : 0);
}

bool YWSelectedManager::isOutOfLimitAfterAddCount(qint64 count) const {
  return selectedLimit != kNoLimit && selectedLimit < currentSelectedCount() + count;
}

// Changing

bool YWSelectedManager::changeSelectedWithObjs(const Persons& persons, bool isSelect, bool markDelete) {
  lastChangeIndexSet_.clear();
  if (persons.isEmpty()) return true;
  return isSelect ? add(persons) : remove(persons, markDelete);
}

bool YWSelectedManager::changeSelectedWithObject(Person* person, bool isSelect) {
  return changeSelectedWithObjs({person}, isSelect, true);
}

bool YWSelectedManager::add(const Persons& persons) {
  Persons added;
  QSet<Person*> seen;
  for (auto* person : persons) {
    if (!person || isMarked(person) || seen.contains(person)) continue;
    seen.insert(person);
    added.append(person);
  }
  if (added.isEmpty()) return true;
  if (!ask(delegate, &YWSelectedDelegate::willSelectObjs, true, *this, added)) return false;
  for (auto* person : added) {
    lastChangeIndexSet_.push_back(int(selectedObjs_.size()));
    selectedObjs_.append(person);
  }
  selected_ += seen;
  updateMarks(added);
  ask(delegate, &YWSelectedDelegate::didSelectObjs, *this, added);
  return true;
}

bool YWSelectedManager::remove(const Persons& persons, bool markDelete) {
  const Persons removed = persons;  // they may be selectedObjs() itself
  if (!ask(delegate, &YWSelectedDelegate::willDeselectObjs, true, *this, removed)) return false;
  for (auto* person : removed) selected_.remove(person);
  for (int place = 0; markDelete && place < selectedObjs_.size(); ++place) {
    if (!selected_.contains(selectedObjs_[place])) lastChangeIndexSet_.push_back(place);
  }
  selectedObjs_.removeIf([this](Person* person) { return !selected_.contains(person); });
  updateMarks(removed);
  ask(delegate, &YWSelectedDelegate::didDeselectObjs, *this, removed);
  return true;
}

void YWSelectedManager::clearSelected() {
  dropMarks();
  ignoreObjs_.clear();
  selectedObjs_.clear();
  selected_.clear();
  lastChangeIndexSet_.clear();
}

void YWSelectedManager::notifyDidFinishSelect() {
  // The delegate may take the picker away, and this with it.
  const std::weak_ptr<GridDataSource> alive = gridSource_;
  isFinishing_ = true;
  const bool isTaken =
      ask(delegate, &YWSelectedDelegate::didFinishSelect, true, *this, Persons(selectedObjs_));
  if (alive.expired()) return;
  isFinishing_ = false;
  if (isTaken) clearSelected();
}

// Taps

YWSelectedManager::Mark YWSelectedManager::markOf(StoredObject* item) const {
  if (auto* person = dynamic_cast<Person*>(item)) {
    return ignoreObjs_.contains(person) ? Mark{false, ignoreDefaultSelect}
                                        : Mark{true, selected_.contains(person)};
  }
  if (const auto* node = dynamic_cast<DirectoryNode*>(item))
    return {node->isSelectAble(), node->isSelected()};
  const auto* group = dynamic_cast<MemberSection*>(item);
  if (!group) return {};
  return {std::ranges::any_of(group->sortedPersons(),
                              [this](Person* each) { return !ignoreObjs_.contains(each); }),
          group->isSelectedInManager(selected_, ignoreObjs_)};
}

bool YWSelectedManager::toggle(StoredObject* item) {
  if (marking_ != this) showMarks();
  lastChangeIndexSet_.clear();
  const Mark mark = markOf(item);
  if (!mark.isSelectAble) return false;
  Persons persons;
  if (auto* person = dynamic_cast<Person*>(item)) {
    persons = {person};
  } else if (const auto* node = dynamic_cast<DirectoryNode*>(item)) {
    for (auto* each : DirectoryNode::allSubNodesWithIsSelect(mark.isSelect, node)) {
      if (auto* member = dynamic_cast<Person*>(each)) persons.append(member);
    }
  } else {
    persons = dynamic_cast<MemberSection&>(*item).sortedPersons();
  }
  persons.removeIf([&](Person* person) { return selected_.contains(person) != mark.isSelect; });
  return changeSelectedWithObjs(persons, !mark.isSelect, persons.size() <= kMostFadedOut);
}

bool YWSelectedManager::didSelectRow(TableView& table, IndexPath path, StoredObject* item) {
  table.deselectRow(path, true);
  const auto asked = delegate.lock();
  if (asked && asked->takesRow && markOf(item).isSelectAble && asked->takesRow(*item)) return false;
  if (!toggle(item)) return false;
  table.reloadData();
  return true;
}

// Marks

void YWSelectedManager::showMarks() {
  if (marking_) marking_->dropMarks();
  marking_ = this;
  for (auto* person : std::as_const(ignoreObjs_)) person->isSelectAble = false;
  mark(ignoreObjs_.values() + selectedObjs_);
}

void YWSelectedManager::updateMarks(const Persons& persons) {
  if (marking_ == this) {
    mark(persons);
  } else {
    showMarks();
  }
}

// Each node is judged once, from the bottom up, however many of its persons have changed.
void YWSelectedManager::mark(const Persons& persons) {
  QSet<DirectoryNode*> holders;
  for (auto* person : persons) {
    auto* holder = person ? holderOf(*person) : nullptr;
    if (!holder) continue;
    holders.insert(holder);
    if (isMarked(person)) {
      holder->selectedNodes.insert(person);
    } else {
      holder->selectedNodes.remove(person);
    }
  }
  std::map<int, QSet<DirectoryNode*>, std::greater<>> byDepth;
  for (auto* holder : std::as_const(holders)) byDepth[depthOf(holder)].insert(holder);
  for (const auto& [depth, nodes] : byDepth) {
    for (auto* node : nodes) {
      markedNodes_.insert(node);
      node->setIsSelectWithoutUpdateSubNode(isAllMarked(*node));
      if (auto* father = node->fatherNode()) byDepth[depth - 1].insert(father);
    }
  }
}

void YWSelectedManager::dropMarks() {
  if (marking_ != this) return;
  marking_ = nullptr;
  for (auto* person : std::as_const(ignoreObjs_)) person->isSelectAble = true;
  for (auto* node : std::exchange(markedNodes_, {})) {
    node->setIsSelectWithoutUpdateSubNode(false);
    node->selectedNodes.clear();
  }
}

// The strip

void YWSelectedManager::changeGridView(GridView& grid, bool isSelect) {
  const auto places = std::exchange(lastChangeIndexSet_, {});
  // The numbers don't add up where the empty place comes or goes as well, or the grid was loaded meanwhile.
  const int growth = gridSource_->numberOfItems(grid) - grid.numberOfItems();
  if (places.empty() || growth != (isSelect ? 1 : -1) * int(places.size())) {
    grid.reloadData();
  } else if (isSelect) {
    grid.insertItems(places);
  } else {
    grid.deleteItems(places);
  }
  const int last = grid.numberOfItems() - 1;
  if (!places.empty())
    grid.scrollToItem(isSelect ? last : std::min(places.front(), last), ScrollPosition::kNone, true);
}
