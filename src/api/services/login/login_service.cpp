#include "api/services/login/login_service.h"

#include "api/account_events.h"
#include "api/account_scope.h"
#include "api/requests/circle_req.h"
#include "api/requests/comm_manager.h"
#include "api/requests/mail_server_req.h"
#include "api/requests/ws_chat_req.h"
#include "api/services/login/recent_logins.h"
#include "api/shell.h"
#include "api/singleton_object.h"
#include "directory/my_group.h"
#include "directory/person.h"
#include "platform/base/clock.h"
#include "platform/base/keychain.h"
#include "platform/base/localized.h"
#include "platform/base/thread_manager.h"
#include "platform/base/user_defaults.h"
#include "platform/objects/save_context.h"
#include "protocol/codec/records/servers2.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/network/route_lookup.h"
#include "protocol/session/network/server_info.h"
#include "store/account/account_store.h"
#include "store/account/db_manager.h"
#include "store/account/mobile_privilege.h"
#include "store/account/system_setting.h"
#include "transfer/offline_files/offline_file_queues.h"
#include "utilities/data_util.h"
#include "utilities/object_cache.h"

#include <atomic>

namespace {

std::atomic<bool> hasBeenLoggedIn{false};

constexpr double k2001 = 978307200;  // in seconds since 1970

// The rows that every account has.
void storeDefaults(SaveContext& save) {
  // Its time says how new the known groupings are, and this phone's own clock may have gone into it.
  auto* friends = save.first<MyGroup>({"sId = %d", 0});
  if (!friends) {
    friends = save.create<MyGroup>();
    friends->setName(localized("我的联系人"));
    friends->setOrderId(-100);
    friends->setClientTime(Clock::shared().since1970());
  }
  friends->setUpdateTime(k2001);

  if (!save.first<SystemSetting>()) {
    auto* setting = save.create<SystemSetting>();
    setting->setBackgroundStart(6);
    setting->setBackgroundEnd(21);
    setting->setServerIsPushPc(1);
    setting->setNodisturbNightStart(23);
    setting->setNodisturbNightEnd(7);
    setting->setMessageSync(true);
    setting->setServerOrganizationTime(Clock::shared().since1970() - k2001);
  }
  if (!save.first<MobilePrivilege>()) {
    auto* rights = save.create<MobilePrivilege>();
    rights->setMobileLogin(true);
    rights->setCreatePublicGroup(true);
    rights->setCreateMultyChat(true);
    rights->setSendBroadcast(true);
    rights->setPublishCircleNews(true);
    rights->setVideo(true);
    rights->setAudio(true);
  }
}

bool hasDefaults(ObjectContext& store) {
  return store.first<MyGroup>({"sId = %d", 0}) && store.first<SystemSetting>() &&
         store.first<MobilePrivilege>();
}

}  // namespace

void LoginService::getServer(const Accountx::Ptr& account) {
  const int lookup = ++*lookups_;
  RouteLookup::start(
      Accountx::serverHostWithAccount(account), quint16(Accountx::serverPortWithAccount(account)),
      account->name(),
      [lookup, last = std::weak_ptr(lookups_), delegate = delegate_](const ServerTable* answer) {
        const auto current = last.lock();
        if (!current || *current != lookup) return;
        if (answer) {
          if (answer->status == 0) ServerInfo::shareInstance().update(*answer);
          return ask(delegate, &LoginServiceDelegate::didGetServer, answer->status);
        }
        const Person* own = Accountx::currentAccount()->person();
        if (!own || !own->isOnline()) Shell::shared()->showNetWorkToast();
        ask(delegate, &LoginServiceDelegate::didGetNoServer);
      });
}

bool LoginService::succLogin(const Accountx::Ptr& account) {
  if (!account->checkAccountFolder() || !DbManager::setupDbWithAccount(account)) return false;
  // Without room, or while another program writes to the store, a store that has them will do.
  if (accountStore().save(storeDefaults).isFailure() && !hasDefaults(accountStore().main())) return false;
  setIsAutoReconnect(true);
  Keychain::shared().setText(kKeychainService, account->name(), account->password());
  account->setKeepPassword(true);
  account->saveToFile();
  recent_logins::put(account->name());
  storeMissingSwitches();
  UserDefaults::standard().set(kAutoLoginKey, true);
  account_events::didOpenStore.run(account);
  return true;
}

void LoginService::commForLogoutWithWServer(bool withWServer) {
  MailServerReq::shareReq().logout();
  CircleReq::shareReq().logout();
  if (withWServer) WSChatReq::shareReq().logout();
}

void LoginService::doSomethingWhenDidLogout() {
  const auto account = Accountx::currentAccount();
  ThreadManager::executeInBackgroundWithBlock(
      [account] {
        const AccountScope owner(account);
        offline_file_queues::cancelAll();
        offline_file_queues::uploads().waitUntilFinished();
        offline_file_queues::downloads().waitUntilFinished();
        account->setPcSessionId(0);
        account->changeType(Accountx::kDesktopAndPhone | Accountx::kDesktopOnly, 0);
        account_events::didLogout.run(account);
        // Transfers that were still waiting for their turn have told nobody of their end.
        DbManager::checkDataBaseWithAccount(account);
        for (SessionContext* context : SessionContext::allContext()) {
          context->setConnectState(SessionContext::kNotConnected);
          context->sendList().clear();
          context->sendList().deleteCacheForSendFail();
          context->recvList().clear();
          context->resetSeqAndSession();
        }
      },
      ThreadManager::getInstance().serialOperQueue());
}

void LoginService::afterLogoutWork(std::function<void()> block) {
  ThreadManager::executeInBackgroundWithBlock([] {}, ThreadManager::getInstance().serialOperQueue(),
                                              std::move(block));
}

void LoginService::cleanupWhenBackToLoginView() {
  SingletonObject::getNoNoticeButtonSet().clear();
  SingletonObject::setCurrentController(nullptr);
  SingletonObject::clearStateCache();
  ObjectCache::shared().removeAllObjects();
  CheckConnectOperation::setIsCanAutoConnect(false);
  CheckConnectOperation::cancel();
  account_events::didReturnToLogin.run(Accountx::currentAccount());
  UserDefaults::standard().set(kAutoLoginKey, false);
  Accountx::setCurrentAccount(nullptr);
}

void LoginService::clearFailTranslations() { DbManager::pauseInterruptedTransfers(); }

void LoginService::closeStoreOfLastAccount() {
  if (!accountStore().isOpen()) return;
  afterLogoutWork([] {
    if (Accountx::currentAccount()->name().isEmpty()) accountStore().closeSoon();
  });
}

void LoginService::enterForeground() {
  const auto account = Accountx::currentAccount();
  if (!account->person() || !account->setting() || SingletonObject::getWNetWorkStatus() == 0) return;
  CommManager::messageListSync();
  CommManager::isLoginByPc();
  CommManager::contactConfSelect();
  account_events::didEnterForeground.run(account);
}

bool LoginService::isAutoReconnect() { return hasBeenLoggedIn; }
void LoginService::setIsAutoReconnect(bool isAutoReconnect) { hasBeenLoggedIn = isAutoReconnect; }

void LoginService::storeMissingSwitches() {
  auto& settings = UserDefaults::standard();
  for (const QString& key : {kAllowSound, kAllowShake, kAllowMultLogin}) {
    if (!settings.has(key)) settings.set(key, true);
  }
}
