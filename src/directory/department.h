#pragma once

#include "directory/directory_node.h"

class Domain;
class SaveContext;

// One department of an organisation.
class Department : public DirectoryNode {
  ENTITY(Department, DirectoryNode);
  ATTRIBUTE(qint64, deptId, DeptId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, account, Account);  // departments are sorted by it
  ATTRIBUTE(QString, domainName, DomainName);
  OWN_ATTRIBUTE(qint16, state, State);  // bits of DirectoryState; what bars the father bars this, too
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_ONE(Department, parentDepartment, ParentDepartment, "subDepts");
  TO_MANY(Department, subDepts, SubDepts, "parentDepartment");
  TO_ONE(Domain, domain, Domain, "subDepts");  // only at the top
  TO_MANY(Person, persons, Persons, "department");
  INDEX("deptId");

  DirectoryNode* fatherNode() const override;
  Department* rootDepartment();
  Domain* rootDomain() const;
  // The nearest first.
  QList<Department*> parentDepts() const;
  // Those directly below, then what is below each of them.
  QList<Department*> allSubDepts() const;
  // The nearest departments below whose persons the user may see.
  QList<Department*> privilegeSubDepartment() const;

  // Every walk of the tree relies on it: of departments that are their own ancestors, one of each ring goes
  // to the top of its organisation.
  static void breakRings(const QList<Department*>& departments, SaveContext& save);

  void setSelectAll(bool isSelect) override;
  void setSelectAbleByIgnoreArray(const QList<Person*>& persons) override;
  bool isSelected() const override { return DirectoryNode::isSelected() && !subNodes().isEmpty(); }
  bool isALLSubNodeSelected() const override;

  void didChangeValueForKey(std::string_view key) override;

 protected:
  QList<Department*> findSubDepartments() const override;

 private:
  void grantBelow();
};
