#include "directory/records/people/contact_select_single_result.h"

#include "api/accountx.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"

Person* ContactSelectSingleResult::persistentInContext(SaveContext& save) const {
  const qint64 personId = person_id.toLongLong();
  if (personId <= 0) return nullptr;
  auto* person = save.first<Person>({"personId = %lld && name = %@", personId, name});
  if (!person) person = save.first<Person>({"account = %@", account});
  if (!person) person = save.first<Person>({"personId = %lld", personId});
  if (!person) person = save.create<Person>();
  person->setAccount(account);
  person->setName(name);
  person->setPersonId(personId);
  person->setRemark(remark);
  person->setState(3);
  person->setUpdateTime(0);  // the directory has still to tell of this person
  person->setHeadPic(avatar);
  person->setDomainName(Accountx::currentDomain());
  person->setBindMail(bindMail);
  person->setBindPhone(bindPhone);
  person->setBindNickName(bindNickName);
  return person;
}
