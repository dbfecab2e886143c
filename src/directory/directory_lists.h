#pragma once

#include "platform/objects/live_results.h"
#include "platform/objects/predicate.h"

class CustomGroup;
class Domain;
class Person;
class PublicGroupChat;

// The live lists that the screens of the directory and the pickers share. Main thread.
namespace directory_lists {

std::shared_ptr<LiveResults<Domain>> domains();
// Without the group of all friends.
std::shared_ptr<LiveResults<CustomGroup>> customGroups();
// Those that the user is in.
std::shared_ptr<LiveResults<PublicGroupChat>> publicGroups();

// Everybody whom the user may see, in all stored organisations or in the named ones.
Predicate visiblePersons();
Predicate visiblePersons(const QStringList& domainNames);
// By their letters. The list is long and comes unfetched: a search doesn't need it fetched, and a table's
// data source fetches it.
std::shared_ptr<LiveResults<Person>> persons(const Predicate& predicate = visiblePersons());
// Gives the list that condition; a fetched one is read again when it had another. Answers whether it had.
bool filter(LiveList& persons, const Predicate& predicate = visiblePersons());

}  // namespace directory_lists
