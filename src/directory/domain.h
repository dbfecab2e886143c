#pragma once

#include "platform/objects/stored_object.h"

class Department;
class DomainGroup;
class Person;

// One organisation, known by its mail domain.
class Domain : public StoredObject {
  ENTITY(Domain, StoredObject);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, showName, ShowName);
  ATTRIBUTE(qint16, orderId, OrderId);  // -1: the own one
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(double, avatarTime, AvatarTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_ONE(DomainGroup, domainGroup, DomainGroup, "domains");
  TO_MANY(Person, persons, Persons, "domain");
  TO_MANY(Department, subDepts, SubDepts, "domain");
  INDEX("name");

  // For trees and pickers.
  bool open = false;
  bool isSelect = false;
};
