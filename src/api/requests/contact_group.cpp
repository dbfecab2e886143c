#include "api/requests/contact_group.h"

#include "api/requests/person_ids.h"
#include "directory/custom_group.h"
#include "directory/records/contact_groups/update_custom_groups_vo.h"
#include "platform/objects/object_context.h"
#include "protocol/session/engine/transaction_list.h"
#include "store/account/account_store.h"

ContactGroup ContactGroup::withId(quint32 groupId) {
  // Before the store: what is answered meanwhile is there by then.
  const auto pending = TransactionList::getInstance().pending<UpdateCustomGroupsVo>(
      [groupId](const auto& request) { return request.groupsList.first().sid == groupId; });
  ContactGroup group = readStored([&](ObjectContext& context) {
    auto* stored = groupId > 0 ? context.first<CustomGroup>({"sId = %u", groupId}) : nullptr;
    if (!stored) return ContactGroup();
    return ContactGroup{
        groupId,        quint32(stored->chatId()), quint32(stored->clientTime()), quint32(stored->orderId()),
        stored->name(), idsOf(stored->members())};
  });
  if (!pending || group.id == 0) return group;
  const UpdateCustomGroupVo& last = pending->groupsList.first();
  group.chatId = last.chatid;
  group.name = last.name;
  group.members = idsOf(last.members);
  return group;
}

QList<Person*> ContactGroup::persons() const {
  return accountStore().main().find<Person>({"personId in %@", members});
}
