#pragma once

#include "api/accountx.h"
#include "api/services/login/login_service.h"
#include "api/services/login/recent_logins.h"
#include "harness/bar.h"
#include "platform/base/folders.h"
#include "platform/base/keychain.h"
#include "platform/base/user_defaults.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/network/server_info.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "utilities/data_util.h"

// The home of somebody who has signed in before and is signed in again when the client starts, at the message
// server of that port. `fill` gives the store what it holds from that time, at least the user's own person.
struct ClientHome {
  QString folder, name;
  qint64 personId = 1;
  quint16 messagePort = 9;  // nobody answers there

  void make(const std::function<void()>& fill) const {
    folders::setHome(folder);
    const auto account = std::make_shared<Accountx>();
    account->setAccount(name);
    account->setName(name);
    account->setPersonId(personId);
    account->setKeepPassword(true);
    Accountx::setCurrentAccount(account);
    if (!account->checkAccountFolder() || !DbManager::setupDbWithAccount()) fail("the store can't be opened");
    fill();
    accountStore().close();
    account->saveToFile();
    Accountx::setCurrentAccount(nullptr);
    recent_logins::put(name);
    ServerTable servers;
    servers.servers = {{.host = QStringLiteral("127.0.0.1"), .port = messagePort}};
    ServerInfo::shareInstance().update(servers);
    Accountx::waitUntilSaved();  // and the servers
    UserDefaults::standard().set(LoginService::kAutoLoginKey, true);
    UserDefaults::standard().synchronize();
  }
  // Passwords last no longer than the program.
  void remember(const QString& passwordDigest) const {
    Keychain::shared().setText(kKeychainService, name, passwordDigest);
  }
};
