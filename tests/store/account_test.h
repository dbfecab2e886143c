#pragma once

#include "api/accountx.h"
#include "api/shell.h"
#include "platform/base/folders.h"
#include "platform/base/manual_clock.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"

#include <gtest/gtest.h>

#include <QDir>

// An account with an empty store, and a note of what the screens were told.
class AccountTest : public testing::Test {
 protected:
  struct Screens : Shell {
    void showProgress() override { showsProgress = true; }
    void dismissProgress() override { showsProgress = false; }
    bool isProgressVisible() const override { return showsProgress; }
    bool showsProgress = false;
  };

  AccountTest() {
    QDir(folders::documents()).removeRecursively();
    Shell::install(screens);
    EXPECT_TRUE(signIn("linyue@yunshan.com"));
  }
  ~AccountTest() override {
    accountStore().close();
    ManualClock::settle();
    Shell::install(nullptr);
    Accountx::setCurrentAccount(nullptr);
  }

  bool signIn(const QString& name) {
    auto account = std::make_shared<Accountx>();
    account->setAccount(name);
    Accountx::setCurrentAccount(account);
    bool isOpen = DbManager::setupDbWithAccount();
    ManualClock::settle();
    return isOpen;
  }
  // As after a restart of the program.
  bool signInAgain() {
    accountStore().close();
    return signIn(Accountx::currentAccount()->account());
  }
  ObjectContext& main() { return accountStore().main(); }
  void save(const ObjectStore::SaveBlock& block) {
    EXPECT_FALSE(accountStore().save(block).isFailure());
    ManualClock::settle();
  }

  ManualClock clock;
  std::shared_ptr<Screens> screens = std::make_shared<Screens>();
};
