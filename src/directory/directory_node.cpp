#include "directory/directory_node.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "directory/department.h"
#include "directory/person.h"
#include "platform/base/main_queue.h"
#include "platform/objects/object_context.h"

#include <algorithm>

QList<Department*> DirectoryNode::sortedSubDepartments() const {
  const int mode = Accountx::currentAccount()->mode();
  if (!sortedSubDepartments_ || modeOfDepartments_ != mode) {
    sortedSubDepartments_ = findSubDepartments();
    modeOfDepartments_ = mode;
  }
  return *sortedSubDepartments_;
}

QList<Person*> DirectoryNode::sortMembers() const {
  return Person::sortPersonArray(withoutDeleted(persons()));
}

qint16 DirectoryNode::withMode(int state) {
  return qint16(Accountx::currentAccount()->mode() == 1 ? state | kStateOpen | kStateGranted : state);
}

bool DirectoryNode::isInMainContext() const { return &context() == &context().main(); }

void DirectoryNode::didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) {
  StoredObject::didChangeMembers(key, removed);
  if (key == "subDepts") dropSortedSubDepartments();
  if (key == "subDepts" || key == "persons") didChangeMembership(removed);
}

// Counts

qint64 DirectoryNode::numOfAllPerson() const {
  qint64 count = leafNodes().size();
  for (auto* department : sortedSubDepartments()) count += department->numOfAllPerson();
  return count;
}

qint64 DirectoryNode::numOfOnlinePerson() const {
  if (!hasState(kStateGranted)) return 0;
  auto persons = this->persons();
  if (Accountx::currentAccount()->mode() == 2) {
    persons.removeIf([](const Person* person) { return !person->isFriend(); });
  }
  return numOfOnline(persons);
}

qint64 DirectoryNode::numOfAllOnLinePerson() const {
  if (SingletonObject::getWNetWorkStatus() == 0) return 0;
  qint64 count = numOfOnlinePerson();
  for (auto* department : sortedSubDepartments()) count += department->numOfAllOnLinePerson();
  return count;
}

// Rows

qint64 DirectoryNode::numOfAllSubNode() const {
  if (!open) return 0;
  qint64 count = 0;
  for (auto* department : sortedSubDepartments()) count += 1 + department->numOfAllSubNode();
  return count;
}

DirectoryNode* DirectoryNode::objectWithIndex(qint64 row) {
  if (row == 0) return this;
  return open && row > 0 ? objectWithIndex(row - 1, sortedSubDepartments()) : nullptr;
}

qint64 DirectoryNode::indexOfObject(const DirectoryNode* node) const {
  if (node == this) return 0;
  qint64 row = 1;
  for (auto* department : sortedSubDepartments()) {
    if (department == node) return row;
    const qint64 below = department->open ? department->indexOfObject(node) : -1;
    if (below >= 0) return row + below;
    row += department->numOfAllSubNode() + 1;
  }
  return -1;
}

// Marks

void DirectoryNode::mark(bool isSelect, QSet<DirectoryNode*>* marked) {
  this->isSelect = isSelect;
  if (!marked) return;
  if (isSelect) {
    marked->insert(this);
  } else {
    marked->remove(this);
  }
}

void DirectoryNode::setSelectAllDept(bool isSelect, QSet<DirectoryNode*>* selectDepts) {
  mark(isSelect, selectDepts);
  for (auto* department : sortedSubDepartments()) department->setSelectAllDept(isSelect, selectDepts);
}

void DirectoryNode::setSelectALLOfParen(bool isSelect, QSet<DirectoryNode*>* selectDept) {
  for (auto* node = this; node; node = node->fatherNode()) node->mark(isSelect, selectDept);
}

void DirectoryNode::setSelectALLOfParenYes(QSet<DirectoryNode*>* selectDept) {
  mark(true, selectDept);
  auto* father = fatherNode();
  if (!father) return;
  const auto departments = father->subDepts();
  if (std::all_of(departments.begin(), departments.end(), [](auto* each) { return each->isSelect; })) {
    father->setSelectALLOfParenYes(selectDept);
  }
}

void DirectoryNode::setSelectAbleByIgnoreArray(const QList<Person*>& persons) {
  isSelect = hasSelectAblePerson = false;
  for (auto* person : leafNodes()) {
    person->isSelectAble = !Person::isPersonInArray(person, persons);
    person->isSelect = false;
    if (person->isSelectAble) setSelectAbleALLOfParent(true);
  }
  for (auto* department : sortedSubDepartments()) department->setSelectAbleByIgnoreArray(persons);
}

void DirectoryNode::setSelectAbleALLOfParent(bool isSelectAble) {
  for (auto* node = this; node; node = node->fatherNode()) node->hasSelectAblePerson = isSelectAble;
}

// Choosing persons

bool DirectoryNode::isSelectAble() const {
  const auto some = somePersons();
  if (std::any_of(some.begin(), some.end(), [](auto* each) { return each->isSelectAble; })) return true;
  const auto departments = sortedSubDepartments();
  return (!some.isEmpty() && MemberSection::isSelectAble()) ||
         std::any_of(departments.begin(), departments.end(), [](auto* each) { return each->isSelectAble(); });
}

void DirectoryNode::setIsSelected(bool isSelected, std::function<void()> complete) {
  if (isSelected_ == isSelected) return;
  isSelected_ = isSelected;
  // Objects of the main context are never freed.
  auto update = [this, isSelected, complete = std::move(complete)] {
    updateFatherNode(fatherNode(), this, isSelected);
    updateSubNodeSelected(isSelected);
    if (complete) complete();
  };
  if (open) {
    update();
  } else {
    MainQueue::shared().async(std::move(update));
  }
}

// isSelected() is false for a department without people. Its mark has to go all the same, or whoever joins it
// would seem to be chosen.
void DirectoryNode::setIsSelectWithoutUpdateSubNode(bool isSelected) {
  if (isSelected_ == isSelected) return;
  isSelected_ = isSelected;
  updateFatherNode(fatherNode(), this, isSelected);
}

void DirectoryNode::updateFatherNode(DirectoryNode* father, StoredObject* selectedSubNode, bool isSelected) {
  if (!father) return;
  if (isSelected) {
    father->selectedNodes.insert(selectedSubNode);
    if (father->isALLSubNodeSelected()) father->setIsSelectWithoutUpdateSubNode(true);
  } else {
    father->selectedNodes.remove(selectedSubNode);
    father->setIsSelectWithoutUpdateSubNode(false);
  }
}

void DirectoryNode::updateSubNodeSelected(bool isSelected) {
  if (isSelected) {
    const auto nodes = subNodes();
    selectedNodes = {nodes.begin(), nodes.end()};
  }
  for (auto* department : subtreeNodes()) department->setIsSelected(isSelected);
  if (!isSelected) selectedNodes.clear();
}

QList<StoredObject*> DirectoryNode::allSubNodesWithIsSelect(bool isSelect, const DirectoryNode* node) {
  QList<StoredObject*> nodes;
  if (isSelect) {
    nodes = node->selectedNodes.values();
  } else {
    for (auto* person : node->leafNodes()) {
      if (!node->selectedNodes.contains(person)) nodes.append(person);
    }
  }
  for (auto* department : node->subtreeNodes()) nodes += allSubNodesWithIsSelect(isSelect, department);
  return nodes;
}

QList<StoredObject*> DirectoryNode::subNodes() const {
  QList<StoredObject*> nodes;
  if (!hasState(kStateOpen)) return nodes;
  for (auto* person : leafNodes()) nodes.append(person);
  for (auto* department : sortedSubDepartments()) nodes.append(department);
  return nodes;
}

QList<Person*> DirectoryNode::leafNodes() const {
  return hasState(kStateGranted) ? sortedPersons() : QList<Person*>();
}

QList<Person*> DirectoryNode::somePersons() const {
  constexpr int kFew = 4;
  const Predicate here(dynamic_cast<const Department*>(this) ? "department = %@" : "domain = %@", this);
  return context().find<Person>(here && Predicate("(personState & %d) = 0", kStateDeleted), {}, kFew);
}

QList<Department*> DirectoryNode::subtreeNodes() const {
  return hasState(kStateOpen) ? sortedSubDepartments() : QList<Department*>();
}
