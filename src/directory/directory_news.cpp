#include "directory/directory_news.h"

#include "api/account_events.h"
#include "api/requests/comm_manager.h"
#include "platform/base/timer.h"
#include "store/account/account_store.h"

#include <utility>

namespace {

// A server that says nothing for so long won't answer. All of a large company takes minutes on a slow line.
constexpr double kPatience = 300;

// Main thread.
struct News {
  Timer awaited;            // runs until the directory has come
  bool hasChanged = false;  // since it was asked for
};

News& news() {
  static News all;
  return all;
}

void await() {
  news().hasChanged = false;
  news().awaited = Timer::once(kPatience, directory_news::didCome);
}

void ask() {
  if (news().awaited.isRunning()) {
    news().hasChanged = true;
    return;
  }
  await();
  // Who has left is no part of the directory, and a client may stay signed in for weeks.
  CommManager::requestDeleteContacts();
  CommManager::refreshOrganization();
  // A new department is barred, and seen, as these lists say.
  CommManager::requestIsolationContacts();
  CommManager::requestContactPriv();
}

}  // namespace

void directory_news::prepare() {
  // Each login asks for the directory, and what was asked before gets no answer any more.
  account_events::didComeOnline.add([](const Accountx::Ptr&) { await(); });
}

void directory_news::follow() { runOnMain(forThisAccount(ask)); }

void directory_news::didCome() {
  news().awaited.stop();
  if (std::exchange(news().hasChanged, false)) ask();
}
