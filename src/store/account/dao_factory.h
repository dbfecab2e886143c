#pragma once

#include <memory>

class Accountx;
class ClosedStore;

// Gives out the one connection to an account's file, for changes to many rows at once. The account's store
// has to be closed meanwhile: its objects wouldn't notice them. Any thread.
class DaoFactory {
 public:
  // The one connection, whatever account is asked for, until clean(); a new one goes to the account's file.
  // Null when there is none.
  static std::shared_ptr<ClosedStore> getDatabaseQueue(const std::shared_ptr<Accountx>& account);
  // Called by whoever used the connection, right after the work: the file may be replaced afterwards.
  static void clean();
};
