#include "store/account_store.h"

#include "store/account_model.h"

ObjectStore& accountStore() {
  // Never destroyed: screens and workers may hold objects until the program has ended.
  static auto* store = new ObjectStore(accountModel());
  return *store;
}

Queue::Block forThisAccount(Queue::Block work) {
  return [opening = accountStore().opening(), work = std::move(work)] {
    ObjectStore::OpeningScope scope(opening);
    work();
  };
}
