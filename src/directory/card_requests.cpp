#include "directory/card_requests.h"

#include "api/account_events.h"
#include "api/accountx.h"
#include "api/requests/comm_manager.h"
#include "api/requests/ws_other_req.h"
#include "directory/person.h"
#include "platform/base/main_queue.h"
#include "platform/base/thread_manager.h"
#include "platform/objects/object_context.h"
#include "store/account/account_store.h"

#include <QList>
#include <QSet>

namespace {

struct Requests {
  quint32 opening = 0;     // of the store that knows these persons
  QList<quint32> waiting;  // the first one may be under way
  bool isUnderWay = false;
  QSet<quint32> asked;
};

// Main thread.
Requests& requests() {
  static Requests all;
  if (const quint32 opening = accountStore().opening(); all.opening != opening) all = {.opening = opening};
  return all;
}

void sendNext() {
  Requests& all = requests();
  if (all.isUnderWay || all.waiting.isEmpty()) return;
  all.isUnderWay = true;
  const auto end = [opening = all.opening](bool isSent) {
    Requests& all = requests();
    if (all.opening != opening) return;
    all.isUnderWay = false;
    const quint32 personId = all.waiting.takeFirst();
    if (isSent) return sendNext();
    all.waiting.append(personId);
  };
  WSOtherReq::shareReq().getContactInfoWithPersonId(
      all.waiting.first(), [end](const auto&) { end(true); }, [end] { end(false); });
}

// Who is known by the number alone: the user may have left before the server could tell more, and nothing
// else asks for a member who doesn't write.
void askForNumbers() {
  const Predicate isNumber("account = '' and updateTime = 0");
  const auto ids =
      readStored([&](ObjectContext& rows) { return rows.distinct<Person>("personId", isNumber); });
  for (const StoredValue& id : ids) card_requests::ask(id.integer());
}

}  // namespace

void card_requests::prepare() {
  account_events::didComeOnline.add([](const Accountx::Ptr&) {
    Requests& all = requests();
    all.asked = {all.waiting.begin(), all.waiting.end()};
    sendNext();
    ThreadManager::executeInBackgroundWithBlock(forThisAccount(askForNumbers));
  });
}

void card_requests::ask(qint64 personId) {
  const auto id = quint32(personId);
  if (id == 0) return;
  runOnMain(forThisAccount([id] {
    Requests& all = requests();
    if (all.asked.contains(id)) return;
    all.asked.insert(id);
    all.waiting.append(id);
    sendNext();
  }));
}

void card_requests::askIfUnknown(const Person& person) {
  if (person.account().isEmpty() && person.updateTime() == 0) ask(person.personId());
}

bool card_requests::isAwaited(qint64 personId) { return requests().waiting.contains(quint32(personId)); }

StoreWatch card_requests::follow(const Person& person) {
  return StoreWatch({StoreWatch::of<Person>({"updateTime"})},
                    [&person, known = person.updateTime()]() mutable {
                      const double before = std::exchange(known, person.updateTime());
                      if (known != before) CommManager::getContactInfoWithPersonId(person.personId());
                    });
}
