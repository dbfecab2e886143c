#include "directory/my_group.h"

#include "directory/person.h"

QList<Person*> MyGroup::sortMembers() const { return Person::sortPersonArray(members()); }

void MyGroup::didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) {
  StoredObject::didChangeMembers(key, removed);
  if (key == "members") didChangeMembership(removed);
}
