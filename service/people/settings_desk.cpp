#include "service/people/settings_desk.h"

#include "api/records/enforce_logout.h"
#include "api/records/message_push_set.h"
#include "api/records/privilege_select_result.h"
#include "api/records/self_state_notify.h"
#include "directory/records/people/contact_conf_result.h"
#include "directory/records/people/contact_conf_select.h"
#include "directory/records/people/set_contact_conf_vo.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/message_ack.h"
#include "protocol/codec/records/online_list_vo.h"
#include "protocol/codec/records/trans_ack.h"
#include "service/people/organisation.h"

namespace {

constexpr quint16 kComputer = 0;                  // its source type
constexpr quint32 kComputerSession = 0x7C000001;  // one for everybody's

}  // namespace

SettingsDesk::SettingsDesk(SessionServer& server) : server_(server) {
  server_.answer<ContactConfSelect>(172, [this](const Request& from, const ContactConfSelect&) {
    const Settings& settings = settings_[from.personId()];
    ContactConfSelectResultVo answer;
    answer.setCmd(173);
    answer.update_time = settings.time;
    answer.contactConfs = settings.values;
    if (from.session.login().mayOnlyRead) answer.contactConfs[contact_conf::kMayNotWrite] = 1;
    answer.countFields();
    from.session.push(answer);
  });
  server_.answer<SetContactConfVo>(170, [this](const Request& from, const SetContactConfVo& change) {
    Settings& settings = settings_[from.personId()];
    const qsizetype count = refuses ? 0 : std::min(settings.values.size(), change.contactConfs.size());
    for (qsizetype i = 0; i < count; ++i) {
      if (change.contactConfs[i] != quint32(-1)) settings.values[i] = change.contactConfs[i];
    }
    settings.time = changes_.ofNextChange();
    ContactConfResult result;
    result.setCmd(171);
    result.transid = change.transid;
    result.state = refuses ? 0 : 1;
    result.update_time = settings.time;
    from.session.push(result);
  });

  server_.answer<BareHeader>(88, [this](const Request& from, const BareHeader&) {
    MessagePushSet answer;
    answer.setCmd(89);
    answer.state = settings_[from.personId()].push;
    from.session.push(answer);
  });
  server_.answer<MessagePushSet>(86, [this](const Request& from, const MessagePushSet& change) {
    settings_[from.personId()].push = change.state;
  });

  // Everybody may do what people do every day; the rights to manage and to delete are nobody's.
  server_.answer<MessageAck>(174, [](const Request& from, const MessageAck& request) {
    PrivilegeSelectResult answer;
    answer.setCmd(175);
    answer.updateTime = Organisation::kFounded;
    if (request.mAck < answer.updateTime) answer.values = {1, 1, 0, 1, 1, 0, 0, 1, 0, 1, 0, quint32(-1), 1};
    answer.countFields();
    from.session.push(answer);
  });
  server_.answer<MessageAck>(258, [](const Request& from, const MessageAck&) {
    from.session.push(259, QByteArray(4, '\0'));  // no advertisements
  });

  server_.answer<BareHeader>(94, [this](const Request& from, const BareHeader&) {
    OnlineListVo answer;
    answer.setCmd(95);
    for (const ClientSession* session : server_.sessionsOf(from.personId())) {
      // Who closes the client says no goodbye. What is left of that must not look like somebody else.
      const bool isOwn = session->login().deviceId == from.session.login().deviceId;
      if (!isOwn || session == &from.session)
        answer.list.append({session->login().sourceType, session->id()});
    }
    if (isAtComputer(from.personId())) answer.list.append({kComputer, kComputerSession});
    answer.countFields();
    from.session.push(answer);
  });
  server_.answer<EnforceLogout>(96, [this](const Request& from, const EnforceLogout& order) {
    TransAck answer;
    answer.setCmd(97);
    answer.transid = order.transid;
    if (order.sessionid == kComputerSession && isAtComputer(from.personId())) {
      signOutComputer(from.personId());
      answer.state = 1;
    }
    for (ClientSession* session : server_.sessionsOf(from.personId())) {
      if (session->id() != order.sessionid) continue;
      MessageAck logout;
      logout.setCmd(5);
      logout.mAck = 8;  // logged in elsewhere
      session->dismiss(logout);
      answer.state = 1;
    }
    from.session.push(answer);
  });
}

void SettingsDesk::signInComputer(quint32 personId) {
  computers_.insert(personId);
  tellOfComputer(personId);
}

void SettingsDesk::signOutComputer(quint32 personId) {
  if (computers_.erase(personId) > 0) tellOfComputer(personId);
}

void SettingsDesk::tellOfComputer(quint32 personId) {
  SelfStateNotify notice;
  notice.setCmd(93);
  notice.mSourcetype = kComputer;
  notice.sessionid = kComputerSession;
  notice.mState = isAtComputer(personId) ? 3 : 0;
  server_.push({personId}, notice);
}
