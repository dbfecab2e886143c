#pragma once

#include <memory>

class Accountx;

// While it lives, Accountx::currentAccount() is this account for the calling thread. Work that has begun for
// somebody goes on for him, also when he signs out meanwhile.
class AccountScope {
 public:
  explicit AccountScope(std::shared_ptr<Accountx> account);
  ~AccountScope();
  AccountScope(const AccountScope&) = delete;
  AccountScope& operator=(const AccountScope&) = delete;

  // Null outside of any scope.
  static std::shared_ptr<Accountx> account();

 private:
  std::shared_ptr<Accountx> outer_;
};
