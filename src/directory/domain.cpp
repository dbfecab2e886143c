#include "directory/domain.h"

#include "directory/department.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"

#include <algorithm>

qint16 Domain::state() const { return withMode(storedState()); }

QList<Department*> Domain::getDepartmentArrayAll() const {
  return context().find<Department>({"domainName=%@", name()});
}

QList<Department*> Domain::findSubDepartments() const {
  QList<Department*> departments;
  for (auto* department : context().find<Department>({"domain=%@", this}, "account")) {
    if (department->state() & kStateGranted) {
      departments.append(department);
    } else {
      departments += department->privilegeSubDepartment();
    }
  }
  return departments;
}

qint64 Domain::indexOfObject(const DirectoryNode* object, const QList<Domain*>& domains) {
  const DirectoryNode* top = object;
  while (const auto* father = top->fatherNode()) top = father;
  const bool isThere = std::ranges::any_of(domains, [top](const Domain* domain) { return domain == top; });
  return isThere ? DirectoryNode::indexOfObject(object, domains) : 0;
}

void Domain::setSelectAll(bool isSelect) {
  this->isSelect = isSelect;
  for (auto* person : sortedPersons()) person->isSelect = isSelect;
  for (auto* department : sortedDepartments()) department->setSelectAll(isSelect);
}

bool Domain::isALLSubNodeSelected() const {
  if (!hasState(kStateOpen)) return true;
  const auto nodes = subNodes();
  return selectedNodes == QSet<StoredObject*>(nodes.begin(), nodes.end());
}
