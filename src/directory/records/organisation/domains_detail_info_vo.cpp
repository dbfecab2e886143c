#include "directory/records/organisation/domains_detail_info_vo.h"

#include "api/accountx.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/organization_service.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"

bool PersonVo::isOfSecondMode() { return Accountx::currentAccount()->serverMode() == 2; }

bool PersonVo::isUser() const {
  if (type.toInt() != 2) return false;
  const auto user = Accountx::currentAccount();
  return user->serverMode() == 1 ? account == user->name()
                                 : user->personId() > 0 && personId.toLongLong() == user->personId();
}

bool DomainAndPersonsVo::persistentInContext(SaveContext& save) const {
  auto* organisation = save.first<Domain>({"name = %@", domain});
  if (!organisation) {
    organisation = save.create<Domain>();
    organisation->setName(domain);
  }

  // All that the rows name is fetched at once: each query of a save first writes what has changed.
  QSet<qint64> departmentIds, personIds;
  for (const auto& row : personVos) {
    (row.type == "1" ? departmentIds : personIds).insert(row.personId.toLongLong());
    departmentIds.insert(row.parentId.toLongLong());
  }
  QHash<qint64, Department*> departments;
  for (auto* department : save.find<Department>({"deptId in %@", departmentIds})) {
    departments.insert(department->deptId(), department);
  }
  QHash<qint64, Person*> persons;
  for (auto* person : save.find<Person>({"personId in %@", personIds})) {
    persons.insert(person->personId(), person);
  }

  // Departments first: a row may name a parent that comes after it.
  const bool seesAll = OrganizationService::seesAllDepartments();
  QSet<qint64> told;
  for (const auto& row : personVos) {
    const qint64 id = row.personId.toLongLong();
    if (row.type != "1" || id < 1) continue;
    auto*& department = departments[id];
    if (!department) {
      department = save.create<Department>();
      department->setDeptId(id);
      if (seesAll) department->setStoredState(kStateOpen | kStateGranted);
    }
    // What bars it and who may see it is told again after the directory.
    if (department->storedState() & kStateDeleted) department->setStoredState(0);
    told.insert(id);
  }

  bool hasReturned = false;
  for (const auto& row : personVos) {
    const int type = row.type.toInt();
    const qint64 id = row.personId.toLongLong();
    const qint64 parentId = row.parentId.toLongLong();
    if ((type != 1 && type != 2) || id < 1) continue;
    auto* parent = parentId < 1 ? nullptr : departments.value(parentId);
    if (type == 1) {
      if (!told.contains(id)) break;
      auto* department = departments.value(id);
      department->setName(row.name);
      department->setAccount(row.account);
      department->setUpdateTime(double(row.updateTime.toLongLong()));
      department->setDomainName(domain);
      department->setParentDepartment(parent);
      department->setDomain(parent ? nullptr : organisation);
      continue;
    }
    auto*& person = persons[id];
    if (!person) {
      // The login has made the user's own row, perhaps with an id that has changed since.
      if (row.isUser()) person = Accountx::currentAccount()->personIn(save);
      if (!person) person = save.create<Person>();
      person->setPersonId(id);
    }
    person->setName(row.name);
    person->setAccount(row.account);
    person->setUpdateTime(double(row.updateTime.toLongLong()));
    person->setHeadPic(row.avatar);
    person->setRemark(row.remark);
    person->setDomainName(domain);
    person->setBindMail(row.bindMail);
    person->setBindPhone(row.bindPhone);
    person->setBindNickName(row.bindNickName);
    if (person->storedPersonState() & kStateDeleted) {
      person->setPersonState(0);
      hasReturned = true;
    }
    person->setDepartment(parent);
    person->setDomain(parent ? nullptr : organisation);
  }
  Department::breakRings(departments.values(), save);
  return hasReturned;
}

QList<QList<DomainAndPersonsVo>> DomainsDetailInfoVo::slices(int mostPersons) const {
  QList<QList<DomainAndPersonsVo>> slices(1);
  int persons = 0;
  for (const auto& organisation : domains) {
    slices.first().append({.domain = organisation.domain});
    for (const auto& row : organisation.personVos) {
      const int index = row.type == "2" ? persons++ / mostPersons : 0;
      if (index == slices.size()) slices.emplace_back();
      auto& slice = slices[index];
      if (slice.isEmpty() || slice.last().domain != organisation.domain)
        slice.append({.domain = organisation.domain});
      slice.last().personVos.append(row);
    }
  }
  return slices;
}
