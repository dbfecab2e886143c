#pragma once

#include "directory/directory_node.h"

class DomainGroup;

// One organisation, known by its mail domain.
class Domain : public DirectoryNode {
  ENTITY(Domain, DirectoryNode);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, showName, ShowName);
  ATTRIBUTE(qint16, orderId, OrderId);        // -1: the own one
  EFFECTIVE_ATTRIBUTE(qint16, state, State);  // bits of DirectoryState
  ATTRIBUTE(double, avatarTime, AvatarTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_ONE(DomainGroup, domainGroup, DomainGroup, "domains");
  TO_MANY(Person, persons, Persons, "domain");
  TO_MANY(Department, subDepts, SubDepts, "domain");
  INDEX("name");

  QList<Department*> sortedDepartments() const { return sortedSubDepartments(); }
  // All departments of the organisation, deleted ones included.
  QList<Department*> getDepartmentArrayAll() const;

  using DirectoryNode::indexOfObject;
  // The row of what stands in one of several organisations; 0 for what stands in none of them.
  static qint64 indexOfObject(const DirectoryNode* object, const QList<Domain*>& domains);

  // Marks those as well who may not be chosen.
  void setSelectAll(bool isSelect) override;
  bool isALLSubNodeSelected() const override;

 protected:
  QList<Department*> findSubDepartments() const override;
};
