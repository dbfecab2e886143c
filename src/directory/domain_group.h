#pragma once

#include "platform/objects/stored_object.h"

class Domain;

// All organisations that the user sees. There is one row.
class DomainGroup : public StoredObject {
  ENTITY(DomainGroup, StoredObject);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, remark, Remark);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_MANY(Domain, domains, Domains, "domainGroup");
};
