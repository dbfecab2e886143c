#include "service/app_server.h"

#include "protocol/codec/records/app_login.h"
#include "protocol/codec/records/app_login_result.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/trans_ack2.h"
#include "protocol/codec/records/trans_ack3.h"
#include "protocol/codec/records/trans_sid.h"
#include "store/feed/records/dongtai_comment_send.h"
#include "store/feed/records/dongtai_message_delete.h"
#include "store/feed/records/dongtai_send.h"

AppServer::AppServer(const Organisation& organisation, const QByteArray& passwordDigest)
    : SessionServer(CommandTable::appServer()), organisation_(organisation), passwordDigest_(passwordDigest) {
  // Posts and comments get an id, and are forgotten.
  answer<DongtaiSend>(30008, [this](const Request& from, const DongtaiSend& post) {
    confirm(from, 30009, post.transid, changes_.ofNextChange());
  });
  answer<DongtaiCommentSend>(30016, [this](const Request& from, const DongtaiCommentSend& comment) {
    confirm(from, 30017, comment.transid, changes_.ofNextChange());
  });
  // A post deleted, liked, notices read, a comment deleted.
  for (const quint16 cmd : {30010, 30018, 30026, 30032}) {
    answer<TransSid>(cmd, [this, cmd](const Request& from, const TransSid& request) {
      // A like gets an id of its own.
      confirm(from, cmd + 1, request.transid, cmd == 30018 ? changes_.ofNextChange() : request.sid);
    });
  }
  answer<DongtaiMessageDelete>(30028, [this](const Request& from, const DongtaiMessageDelete& request) {
    TransAck2 result;
    result.setCmd(30029);
    result.transid = request.transid;
    result.update_time = changes_.ofNextChange();
    from.session.push(result);
  });
  // There are no announcements, no receipts, and nothing has been read.
  answer<BareHeader>(32007, [](const Request& from, const BareHeader&) {
    for (const quint16 cmd : {32008, 32012, 32020}) from.session.push(cmd, QByteArray(4, '\0'));
  });
}

void AppServer::confirm(const Request& from, quint16 cmd, quint32 transid, quint32 sid) {
  TransAck3 result;
  result.setCmd(cmd);
  result.transid = transid;
  result.sid = sid;
  result.update_time = changes_.ofNextChange();
  from.session.push(result);
}

std::optional<quint32> AppServer::judge(const QByteArray& packet, Login& login) {
  AppLogin request;
  if (!request.parseWithData(packet)) return std::nullopt;
  const auto* person = organisation_.personWithAccount(request.mUsername);
  if (!person || request.mPassword.toLatin1() != passwordDigest_) return 0;
  login = {person->id, request.mLoginId, request.divice_id, request.mSourcetype};
  return 1;
}

QByteArray AppServer::loginResult(quint32 code, const QString& securityCode) const {
  AppLoginResult result;
  result.setCmd(30003);
  result.mAck = code;
  result.securityCode = securityCode;
  return result.toData();
}
