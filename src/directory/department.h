#pragma once

#include "platform/objects/stored_object.h"

class Domain;
class Person;

// One department of an organisation.
class Department : public StoredObject {
  ENTITY(Department, StoredObject);
  ATTRIBUTE(qint64, deptId, DeptId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, account, Account);  // departments are sorted by it
  ATTRIBUTE(QString, domainName, DomainName);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_ONE(Department, parentDepartment, ParentDepartment, "subDepts");
  TO_MANY(Department, subDepts, SubDepts, "parentDepartment");
  TO_ONE(Domain, domain, Domain, "subDepts");  // only at the top
  TO_MANY(Person, persons, Persons, "department");
  INDEX("deptId");

  // For trees and pickers.
  bool open = false;
  bool isSelect = false;
};
