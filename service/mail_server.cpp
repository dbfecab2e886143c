#include "service/mail_server.h"

#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/m_server_login.h"
#include "protocol/codec/records/message_ack.h"
#include "store/records/items/mail_notify.h"
#include "store/records/items/mail_push_message.h"

namespace {

MessageAck acknowledgement(quint16 cmd, quint32 code) {
  MessageAck result;
  result.setCmd(cmd);
  result.mAck = code;
  return result;
}

MailNotifyContent tell(MailServer::Mail& mail) {
  mail.isTold = true;
  return {.mailbox = "INBOX",
          .mailSid = mail.sid,
          .senderName = mail.sender.toUtf8().toBase64(),
          .title = mail.title.toUtf8().toBase64()};
}

}  // namespace

MailServer::MailServer(const Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::mailServer()),
      organisation_(organisation),
      passwordDigest_(passwordDigest) {
  // To the background, to the front, and away.
  for (const quint16 cmd : {16, 18}) {
    answer<BareHeader>(cmd, [cmd](const Request& from, const BareHeader&) {
      from.session.push(acknowledgement(quint16(cmd + 1), 1));
    });
  }
  answer<BareHeader>(
      21, [](const Request& from, const BareHeader&) { from.session.dismiss(acknowledgement(22, 1)); });
}

void MailServer::deliver(quint32 personId, const QString& sender, const QString& title, const QString& text) {
  QList<Mail>& box = mail_[personId];
  box.append({QString::number(box.size() + 1), sender, title, text});
  if (sessionsOf(personId).isEmpty()) return;
  MailNotify notice;
  notice.setCmd(8);
  notice.mailNotifyContent = tell(box.last());
  notice.countFields();
  push({personId}, notice);
}

void MailServer::signedIn(ClientSession& session) {
  MailNotifyDetail missed;
  for (Mail& mail : mail_[session.personId()]) {
    if (!mail.isTold) missed.mailNotifys.append({.mailNotifyContent = tell(mail)});
  }
  if (missed.mailNotifys.isEmpty()) return;
  MailPushMessage list;
  list.setCmd(20);
  list.mailNotifyDetails = {missed};
  list.countFields();
  session.push(list);
}

std::optional<quint32> MailServer::judge(const QByteArray& packet, Login& login) {
  MServerLogin request;
  if (!request.parseWithData(packet)) return std::nullopt;
  const auto* person = organisation_.personWithAccount(request.mUsername);
  if (!person || request.mPassword.toLatin1() != passwordDigest_) return 0;
  login = {person->id, request.mLoginId, request.divice_id, request.mSourcetype};
  return 1;
}

QByteArray MailServer::loginResult(quint32 code, const QString&) const {
  return acknowledgement(11, code).toData();
}
