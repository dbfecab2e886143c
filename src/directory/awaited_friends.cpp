#include "directory/awaited_friends.h"

#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "directory/person.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"

namespace {

QString keyOf(qint64 personId) {
  return QString("kContactGroupOfNewFriend-%1-%2").arg(Accountx::currentAccount()->personId()).arg(personId);
}

}  // namespace

void awaited_friends::remember(qint64 personId, quint32 groupId) {
  UserDefaults::standard().set(keyOf(personId), groupId == 0 ? QVariant() : groupId);
}

void awaited_friends::join(qint64 personId) {
  const quint32 groupId = UserDefaults::standard().value(keyOf(personId)).toUInt();
  if (groupId == 0) return;
  remember(personId, 0);
  auto* person = accountStore().main().first<Person>({"personId = %lld", personId});
  if (person) CommManager::addToCustomGroup(groupId, {person});
}
