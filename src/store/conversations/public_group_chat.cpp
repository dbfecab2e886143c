#include "store/conversations/public_group_chat.h"

#include "directory/person.h"

QList<Person*> PublicGroupChat::sortMembers() const {
  return Person::sortPersonArray(withoutDeleted(partners()), this);
}

void PublicGroupChat::didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) {
  BaseChat::didChangeMembers(key, removed);
  if (key == "partners") didChangeMembership(removed);
}

void PublicGroupChat::didChangeValueForKey(std::string_view key) {
  BaseChat::didChangeValueForKey(key);
  if (key == "creater" || key == "admins") dropSortedPersons();
}
