#include "directory/member_section.h"

#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/predicate.h"

#include <algorithm>
#include <atomic>

namespace {

std::atomic<quint64> changesOfPersons = 0;

}  // namespace

void MemberSection::dropAllSortedPersons() { ++changesOfPersons; }

QList<Person*> MemberSection::sortedPersons() const {
  const quint64 now = changesOfPersons;
  if (std::exchange(sortedAt_, now) != now || !sortedPersons_) sortedPersons_ = sortMembers();
  return *sortedPersons_;
}

bool MemberSection::isSelectAble() const {
  const auto persons = sortedPersons();
  return std::any_of(persons.begin(), persons.end(), [](Person* person) { return person->isSelectAble; });
}

bool MemberSection::isSelectedInManager(const QSet<Person*>& selectedObjs,
                                        const QSet<Person*>& ignoreObjs) const {
  bool hasAny = false;
  for (auto* person : sortedPersons()) {
    if (ignoreObjs.contains(person)) continue;
    if (!selectedObjs.contains(person)) return false;
    hasAny = true;
  }
  return hasAny;
}

void MemberSection::didChangeMembership(const QList<StoredObject*>& removed) {
  dropSortedPersons();
  for (auto* object : removed) selectedNodes.remove(object);
}

QList<Person*> MemberSection::withoutDeleted(const QList<Person*>& persons) {
  return filtered(persons, {"(personState & %d) = 0", kStateDeleted});
}

qint64 MemberSection::numOfOnline(const QList<Person*>& persons) {
  return Person::numOfAllOnLinePerson(persons);
}
