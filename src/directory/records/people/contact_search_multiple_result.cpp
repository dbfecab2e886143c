#include "directory/records/people/contact_search_multiple_result.h"

#include "directory/contact_info.h"
#include "directory/department.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"

Person* ContactSearchMultipleResultPersonOne::toPerson(SaveContext& save) const {
  if (id() < 1) return nullptr;
  if (auto* known = save.first<Person>({"personId = %lld", id()})) return known;
  auto* person = save.create<Person>();
  person->setPersonId(id());
  const QStringList address = account.split('@');
  if (auto* department = save.first<Department>({"deptId = %lld", parentId.toLongLong()})) {
    person->setDepartment(department);
    person->setDomainName(department->domainName());
  } else if (auto* domain = address.size() == 2 ? save.first<Domain>({"name = %@", address[1]}) : nullptr) {
    person->setDomain(domain);
    person->setDomainName(domain->name());
  }
  person->setAccount(account);
  person->setRemark(remark);
  person->setName(name);
  person->setHeadPic(avatar);
  auto* card = save.create<ContactInfo>();
  card->setSex(qint16(sex.toInt()));
  card->setPost(post);
  person->setContactInfo(card);
  // The directory has still to tell of this person, and of all that has changed before.
  person->setUpdateTime(0);
  return person;
}
