#include "store/account/account_store.h"

#include "api/account_scope.h"
#include "api/accountx.h"
#include "store/account/account_model.h"

ObjectStore& accountStore() {
  // Never destroyed: screens and workers may hold objects until the program has ended.
  static auto* store = new ObjectStore(accountModel());
  return *store;
}

Queue::Block forThisAccount(Queue::Block work) {
  return [opening = accountStore().opening(), account = Accountx::currentAccount(), work = std::move(work)] {
    // What it left in memory would get into the next account's store with the next save.
    const quint32 now = accountStore().opening();
    if (opening != 0 && now != 0 && now != opening) return;
    ObjectStore::OpeningScope scope(opening);
    const AccountScope owner(account);
    work();
  };
}
