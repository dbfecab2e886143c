#include "directory/own_person.h"

#include "api/accountx.h"
#include "api/singleton_object.h"
#include "directory/directory_state.h"
#include "directory/person.h"
#include "platform/objects/save_context.h"
#include "store/account/account_store.h"

void own_person::notePresence(qint16 state, qint64 personId) {
  // Who goes offline knows nothing of the others any more.
  if (state == 0) SingletonObject::clearStateCache();
  SingletonObject::updateStateWithState(state, personId);
}

void own_person::setPresence(qint16 state) {
  const Person* own = Accountx::currentAccount()->person();
  if (!own) return;
  notePresence(state, own->personId());
  // What has been heard of others since stays.
  accountStore().showAndSaveLater({{own, "state", state}}, [id = own->objectID(), state](SaveContext& save) {
    if (auto* person = save.object<Person>(id)) person->setValueForKey("state", state);
  });
}

void own_person::storePresence(SaveContext& save) {
  const Person* own = Accountx::currentAccount()->person();
  if (Person* person = save.take(own)) person->setValueForKey("state", own->storedState());
}

void own_person::setMayWrite(bool mayWrite) {
  const Person* own = Accountx::currentAccount()->person();
  if (!own) return;
  const auto changed = [mayWrite](const Person& person) {
    const int others = person.storedPersonState() & ~kStateNoChat;
    return qint16(mayWrite ? others : others | kStateNoChat);
  };
  accountStore().showAndSaveLater({{own, "personState", changed(*own)}},
                                  [id = own->objectID(), changed](SaveContext& save) {
                                    if (auto* person = save.object<Person>(id))
                                      person->setPersonState(changed(*person));
                                  });
}
