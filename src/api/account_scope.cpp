#include "api/account_scope.h"

#include <utility>

namespace {

thread_local std::shared_ptr<Accountx> scoped;

}  // namespace

AccountScope::AccountScope(std::shared_ptr<Accountx> account)
    : outer_(std::exchange(scoped, std::move(account))) {}
AccountScope::~AccountScope() { scoped = std::move(outer_); }

std::shared_ptr<Accountx> AccountScope::account() { return scoped; }
