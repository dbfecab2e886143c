#pragma once

#include <functional>
#include <memory>
#include <QString>

class Accountx;

// Opens the store of the account that signs in, and puts right in it what has to be put right after an update
// of the program or a sudden end. Any thread; the callers wait.
class DbManager {
 public:
  // Opens the account's store, the current one's unless told otherwise, and closes another's. Answers whether
  // it is open: without it nothing received could be kept.
  static bool setupDbWithAccount(std::shared_ptr<Accountx> account = nullptr);
  // Begins to open a store that is there, for a login that is likely to follow.
  static void openAhead(const Accountx& account);
  // Has transfers marked as paused that were cut off, once they are found, and runs the upgrade steps that
  // the account's store still lacks.
  static void checkDataBaseWithAccount(const std::shared_ptr<Accountx>& account);
  // The same for transfers alone.
  static void pauseInterruptedTransfers();
  // Steps that change the file of a closed store: partners that messages once had go, and the whole directory
  // is asked for again. Signs the account in.
  static void prepareSetupDb(const std::shared_ptr<Accountx>& account);

  // A damaged store would bar the user from signing in, or from new messages, for good. It stays beside the
  // new one, for whoever can mend it. `completion` hears on the main thread whether there was one. Looking
  // reads the whole file, so a store that opens is only suspected when it has taken nothing for long; the
  // next login looks.
  static void putDamagedStoreAside(const Accountx& account, std::function<void(bool wasDamaged)> completion);
  static void suspectStore(const Accountx& account);
  static bool isStoreSuspect(const Accountx& account);
  static void deleteDamagedStores(const Accountx& account);

  // Null without an account.
  static QString storePath(const Accountx& account);
};
