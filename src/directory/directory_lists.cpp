#include "directory/directory_lists.h"

#include "api/accountx.h"
#include "directory/custom_group.h"
#include "directory/domain.h"
#include "directory/person.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"
#include "store/conversations/public_group_chat.h"

namespace directory_lists {

std::shared_ptr<LiveResults<Domain>> domains() { return accountStore().live<Domain>({}, "orderId"); }

std::shared_ptr<LiveResults<CustomGroup>> customGroups() {
  return accountStore().live<CustomGroup>("sId > 0", "orderId,sId");
}

std::shared_ptr<LiveResults<PublicGroupChat>> publicGroups() {
  return accountStore().live<PublicGroupChat>(
      {"chatState = %d and partners contains %@", PublicGroupChat::kMember,
       Accountx::currentAccount()->person()},
      "chatId");
}

Predicate visiblePersons() {
  QStringList names;
  for (const Domain* domain : accountStore().main().find<Domain>({}, "orderId")) names << domain->name();
  return visiblePersons(names);
}

Predicate visiblePersons(const QStringList& domainNames) {
  const auto account = Accountx::currentAccount();
  if (account->mode() != 2)
    return {"(personState & %d) = 0  and domainName in %@", kStateDeleted, domainNames};
  return {
      "self = %@ or ((isFriend = YES or (department != nil and (department.state & %d) > 0) or "
      "(domain != nil and (domain.state & %d) > 0)) and (personState & %d) = 0 and domainName in %@)",
      account->person(),
      kStateGranted,
      kStateGranted,
      kStateDeleted,
      domainNames};
}

std::shared_ptr<LiveResults<Person>> persons(const Predicate& predicate) {
  return std::make_shared<LiveResults<Person>>(accountStore(), predicate, "indexTitle,name",
                                               LiveOptions{.sectionKey = "indexTitle"});
}

bool filter(LiveList& persons, const Predicate& predicate) {
  if (persons.predicate() == predicate) return false;
  persons.setPredicate(predicate);
  if (persons.isFetched()) persons.fetch();
  return true;
}

}  // namespace directory_lists
