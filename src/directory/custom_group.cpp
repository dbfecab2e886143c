#include "directory/custom_group.h"

#include "directory/person.h"

QList<Person*> CustomGroup::sortMembers() const { return Person::sortPersonArray(withoutDeleted(members())); }

void CustomGroup::didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) {
  StoredObject::didChangeMembers(key, removed);
  if (key == "members") didChangeMembership(removed);
}

void CustomGroup::didTurnGone() {
  StoredObject::didTurnGone();
  dropSortedPersons();
}
