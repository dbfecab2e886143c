#pragma once

#include "platform/objects/database.h"

#include <functional>
#include <memory>
#include <mutex>

class Accountx;

// One connection to an account's file, for statements that change many rows at once. Its blocks run one after
// the other. The account's store has to be closed meanwhile: its objects wouldn't notice the changes.
class DatabaseQueue {
 public:
  // Runs the block in one transaction, which is taken back when it answers false. Answers whether it holds.
  bool inTransaction(const std::function<bool(Database&)>& block);

 private:
  friend class DaoFactory;
  std::mutex mutex_;
  Database database_;
};

// Gives out the connection. Any thread.
class DaoFactory {
 public:
  // The one connection, whatever account is asked for, until clean(); a new one goes to the account's file.
  // Null when there is none.
  static std::shared_ptr<DatabaseQueue> getDatabaseQueue(const std::shared_ptr<Accountx>& account);
  // Called by whoever used the connection, right after the work: the file may be replaced afterwards.
  static void clean();
};
