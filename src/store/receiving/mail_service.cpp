#include "store/receiving/mail_service.h"

#include "api/account_events.h"
#include "api/requests/mail_server_req.h"
#include "platform/base/clock.h"
#include "platform/objects/save_context.h"
#include "protocol/session/check_connect_operation.h"
#include "protocol/session/network/server_info.h"
#include "protocol/session/session_context_controller.h"
#include "store/account/account_store.h"
#include "store/conversations/chat_state.h"
#include "store/conversations/recent_chat.h"
#include "store/items/mail_chat.h"
#include "store/receiving/catching_up.h"
#include "store/receiving/session_service.h"
#include "store/records/items/mail_notify.h"
#include "store/records/items/mail_push_message.h"
#include "utilities/device.h"

namespace {

constexpr quint16 kVersion = 19, kSourceType = 1;

RecentChat* mailRow(SaveContext& save) { return save.first<RecentChat>({"type = %d", kRecentMail}); }

double now() { return Clock::shared().since1970() - kSecondsFrom1970To2001; }

// Null without mail or mailbox.
MailChat* store(const MailNotifyContent& content, double arrival, SaveContext& save) {
  if (content.mailSid.isEmpty() || content.mailbox.isEmpty()) return nullptr;
  auto* mail = save.create<MailChat>();
  mail->setMailSid(content.mailSid);
  mail->setMailbox(content.mailbox);
  mail->setSenderName(content.getSenderName());
  mail->setTitle(content.getTitle());
  mail->setContent("");
  mail->setLogTime(arrival);
  mail->setState(kChatStateSucc);
  mail->setUnReadNum(1);
  RecentChat* row = mailRow(save);
  if (!row) {
    row = save.create<RecentChat>();
    row->setType(kRecentMail);
  }
  row->setUnReadNum(row->unReadNum() + 1);
  // Overtaken while it waited for room. A time in the future only says that the clock was set back.
  if (row->chat() && arrival < row->lastUpdateTime() && row->lastUpdateTime() <= now()) return mail;
  row->setChat(mail);
  row->setLastUpdateTime(arrival);
  return mail;
}

}  // namespace

MailService::MailService() {
  answer(8, &MailService::handleNewMailNotify);
  answer(20, &MailService::handlePushMessage);
  answer(10, &MailService::handleLoginEx);
  answer(17, &MailService::ignoreAnswer);
  answer(19, &MailService::ignoreAnswer);
  answer(22, &MailService::ignoreAnswer);
}

void MailService::prepare() {
  account_events::didGetServers.add([](const Accountx::Ptr& account) {
    if (account->serverMode() == 1 && !SessionContext::isExist(kMServerContext)) startMserverSessionContext();
  });
}

void MailService::startMserverSessionContext() {
  SessionContextController::configMServerSessionContext(
      {std::make_shared<MailService>()}, [](SessionContext&, const SessionUserPtr& user, bool) {
        if (const auto account = std::dynamic_pointer_cast<Accountx>(user)) loginAccount(*account, true);
      });
}

void MailService::loginAccount(const Accountx& account, bool clearSendList) {
  // The session outlives the account for which it was made; the next one may have no such server.
  if (account.serverMode() != 1) return;
  const ServerInfo& servers = ServerInfo::shareInstance();
  MailServerReq::shareReq().login(account.name(), account.password(),
                                  servers.hostAtIndex(ServerInfo::kMailServer),
                                  servers.portAtIndex(ServerInfo::kMailServer), kVersion, kSourceType,
                                  device::deviceId(), application::deviceToken(), clearSendList);
}

void MailService::insertMailChat(const MailNotifyContent& content) {
  const auto id = std::make_shared<ObjectId>();
  catching_up::saveSoonerOrLater(
      [=, arrival = now()](SaveContext& save) {
        if (const MailChat* mail = store(content, arrival, save)) *id = mail->objectID();
      },
      [id] { SessionService::alert(accountStore().main().object<BaseChat>(*id)); });
}

void MailService::cleanUnread() {
  accountStore().saveLater([](SaveContext& save) {
    for (auto* mail : save.find<MailChat>("unReadNum > 0")) mail->setUnReadNum(0);
    if (RecentChat* row = mailRow(save)) row->setUnReadNum(0);
  });
}

void MailService::handleNewMailNotify(const std::shared_ptr<MailNotify>& notice) {
  insertMailChat(notice->mailNotifyContent);
}

void MailService::handlePushMessage(const std::shared_ptr<MailPushMessage>& list) {
  catching_up::saveSoonerOrLater([list, arrival = now()](SaveContext& save) {
    for (const MailNotifyDetail& group : std::as_const(list->mailNotifyDetails)) {
      for (const MailNotifys& item : group.mailNotifys) store(item.mailNotifyContent, arrival, save);
    }
  });
}

void MailService::handleLoginEx() {
  if (CheckConnectOperation::userToLogIn()) loginAccount(*Accountx::currentAccount(), true);
}
