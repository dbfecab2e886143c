#include "directory/department.h"

#include "directory/domain.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"

#include <algorithm>

qint16 Department::state() const {
  const auto* father = fatherNode();
  return withMode(storedState() | (father ? father->state() & (kStateNoChat | kStateNoFiles) : 0));
}

void Department::setState(const qint16& state) {
  setStoredState(state);
  // Whoever may see a department may see all of it, also when nobody may write there.
  if ((state & ~(kStateNoChat | kStateNoFiles)) == (kStateOpen | kStateGranted)) grantBelow();
}

void Department::grantBelow() {
  for (auto* department : subDepts()) {
    department->setStoredState(department->storedState() | kStateOpen | kStateGranted);
    department->grantBelow();
  }
}

void Department::didChangeValueForKey(std::string_view key) {
  DirectoryNode::didChangeValueForKey(key);
  if (key == "account" && isInMainContext() && fatherNode()) fatherNode()->dropSortedSubDepartments();
  // The organisation's list may hold departments from anywhere below it.
  if ((key != "state" && key != "subDepts") || !isInMainContext()) return;
  if (auto* domain = rootDomain()) domain->dropSortedSubDepartments();
}

DirectoryNode* Department::fatherNode() const {
  if (auto* parent = parentDepartment()) return parent;
  return domain();
}

Department* Department::rootDepartment() {
  auto* root = this;
  while (auto* parent = root->parentDepartment()) root = parent;
  return root;
}

Domain* Department::rootDomain() const {
  const auto* department = this;
  while (!department->domain() && department->parentDepartment()) department = department->parentDepartment();
  return department->domain();
}

QList<Department*> Department::parentDepts() const {
  QList<Department*> parents;
  for (auto* parent = parentDepartment(); parent; parent = parent->parentDepartment()) parents.append(parent);
  return parents;
}

QList<Department*> Department::allSubDepts() const {
  const auto below = subDepts();
  QList<Department*> all = below;
  for (auto* department : below) all += department->allSubDepts();
  return all;
}

QList<Department*> Department::privilegeSubDepartment() const {
  QList<Department*> granted;
  for (auto* department : sortedSubDepartments()) {
    if (department->state() & kStateGranted) {
      granted.append(department);
    } else {
      granted += department->privilegeSubDepartment();
    }
  }
  return granted;
}

void Department::breakRings(const QList<Department*>& departments, SaveContext& save) {
  QSet<Department*> rooted;
  for (Department* start : departments) {
    QSet<Department*> path;
    for (Department* at = start; at && !rooted.contains(at); at = at->parentDepartment()) {
      if (path.contains(at)) {
        at->setParentDepartment(nullptr);
        at->setDomain(save.first<Domain>({"name = %@", at->domainName()}));
      }
      path.insert(at);
    }
    rooted += path;
  }
}

QList<Department*> Department::findSubDepartments() const {
  return context().find<Department>({"parentDepartment = %@", this}, "account");
}

void Department::setSelectAll(bool isSelect) {
  this->isSelect = isSelect;
  for (auto* person : leafNodes()) {
    if (person->isSelectAble) person->isSelect = isSelect;
  }
  for (auto* department : sortedSubDepartments()) department->setSelectAll(isSelect);
}

void Department::setSelectAbleByIgnoreArray(const QList<Person*>& persons) {
  open = false;
  DirectoryNode::setSelectAbleByIgnoreArray(persons);
}

bool Department::isALLSubNodeSelected() const {
  // Who may not be chosen doesn't keep a department from counting as selected.
  const auto persons = hasState(kStateOpen) ? leafNodes() : QList<Person*>();
  const auto departments = subtreeNodes();
  return std::none_of(persons.begin(), persons.end(),
                      [this](auto* each) { return each->isSelectAble && !selectedNodes.contains(each); }) &&
         std::none_of(departments.begin(), departments.end(),
                      [this](auto* each) { return !selectedNodes.contains(each) && each->isSelectAble(); });
}
