#include "app/session_setup.h"

#include "api/account_events.h"
#include "api/requests/circle_req.h"
#include "api/requests/ws_chat_req.h"
#include "api/services/advertising/ad_pictures.h"
#include "api/services/login/login_service.h"
#include "api/services/other_service.h"
#include "api/services/setting_service.h"
#include "api/shell.h"
#include "directory/card_requests.h"
#include "directory/directory_news.h"
#include "directory/group_service.h"
#include "directory/organization_service.h"
#include "directory/own_person.h"
#include "directory/person.h"
#include "platform/base/user_defaults.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/dispatch/recv_operation_hand_factory.h"
#include "protocol/session/engine/transaction_list.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/session_context_controller.h"
#include "store/account/account_store.h"
#include "store/feed/dong_tai_service.h"
#include "store/feed/feed_notices.h"
#include "store/receiving/affiche_service.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/mail_service.h"
#include "store/receiving/read_report.h"
#include "store/receiving/save_backlog.h"
#include "store/receiving/session_service.h"
#include "transfer/transfers.h"
#include "utilities/device.h"

#include <QRegularExpression>

namespace {

constexpr quint32 kProtocolVersion = 19;
constexpr quint16 kSourceType = 2;  // a phone

// The number that the text begins with; 0 without one.
quint32 city() {
  static const QRegularExpression digits("^\\s*(\\d+)");
  return digits.match(ServerInfo::shareInstance().hostAtIndex(ServerInfo::kCity)).captured(1).toUInt();
}

// Until the answer comes the user counts as offline, at the computer too.
void showOffline(const Accountx& account) {
  if (const Person* person = account.person(); person && person->isOnline()) {
    own_person::setPresence(0);
    Shell::shared()->connectFail();
  }
}

void logInToMessageServer(SessionContext&, const SessionUserPtr& user, bool clearSendList) {
  const auto account = std::dynamic_pointer_cast<Accountx>(user);
  if (!account) return;
  showOffline(*account);
  account->changeType(Accountx::kDesktopAndPhone | Accountx::kDesktopOnly, 0);
  const ServerInfo& servers = ServerInfo::shareInstance();
  WSChatReq::shareReq().login(
      account->account(), account->password(), servers.hostAtIndex(ServerInfo::kImServer),
      servers.portAtIndex(ServerInfo::kImServer), kProtocolVersion, kSourceType, device::deviceId(), city(),
      UserDefaults::standard().flag(LoginService::kAllowMultLogin, true), LoginService::isAutoReconnect(),
      clearSendList, 0);
}

// A post that waits for the session leaves with the new one.
void logInToAppServer(SessionContext&, const SessionUserPtr& user, bool) {
  const auto account = std::dynamic_pointer_cast<Accountx>(user);
  if (!account) return;
  const ServerInfo& servers = ServerInfo::shareInstance();
  CircleReq::shareReq().login(account->account(), account->password(), kProtocolVersion, kSourceType,
                              device::deviceId(), application::deviceToken(),
                              servers.hostAtIndex(ServerInfo::kAppServer),
                              servers.portAtIndex(ServerInfo::kAppServer), false);
}

}  // namespace

void session_setup::prepare() {
  CheckConnectOperation::setCurrentUser([] { return Accountx::currentAccount(); });
  RecvOperationHandFactory::setFrame(forThisAccount);
  SessionContextController::configWServerSessionContext(
      {std::make_shared<SessionService>(), std::make_shared<SettingService>(),
       std::make_shared<OtherService>(), std::make_shared<GroupService>(),
       std::make_shared<OrganizationService>()},
      logInToMessageServer);
  const auto feedBacklog = std::make_shared<SaveBacklog>();
  SessionContextController::configAppServerSessionContext(
      {std::make_shared<DongTaiService>(feedBacklog), std::make_shared<FeedNotices>(feedBacklog),
       std::make_shared<AfficheService>()},
      logInToAppServer);
  DongTaiService::prepare();
  AfficheService::prepare();
  MailService::prepare();
  ad_pictures::prepare();

  transfers::prepare();
  catching_up::prepare();
  card_requests::prepare();
  directory_news::prepare();
  ReadReport::prepare();

  // What has been fetched is kept, whether the server has come to its end or not.
  const auto storeFetched = [](const Accountx::Ptr&) { SessionService::keepFetched(); };
  account_events::didLogout.add(storeFetched);
  account_events::willTerminate.add(storeFetched);
  // A user who is sent away gets there without a logout.
  const auto nobodyAnswers = [](const Accountx::Ptr&) { TransactionList::getInstance().giveUp(); };
  account_events::didLogout.add(nobodyAnswers);
  account_events::didReturnToLogin.add(nobodyAnswers);
}
