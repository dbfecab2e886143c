#include "api/requests/circle_req.h"

#include "protocol/codec/records/app_login.h"
#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/trans_sid.h"
#include "protocol/session/engine/command_table.h"
#include "store/feed/records/dongtai_comment_send.h"
#include "store/feed/records/dongtai_message_delete.h"
#include "store/feed/records/dongtai_send.h"
#include "utilities/text.h"

namespace {

constexpr qsizetype kLongestPlace = 100;

TransSid about(quint32 sid, quint32 transid) {
  TransSid record;
  record.transid = transid;
  record.sid = sid;
  return record;
}

PositionPacket positionPacket(const QString& position, const QString& place) {
  PositionPacket packet;
  packet.longitude = position.section(',', 0, 0);
  packet.latitude = position.section(',', 1, 1);
  packet.location = text::beginning(place, kLongestPlace);
  return packet;
}

ImagePacket imagePacket(const QString& attach) {
  const QStringList parts = attach.split('|');
  return {parts.value(0).toUInt(), parts.value(1).toUInt(), parts.value(2).toUInt(), parts.value(3).toUInt()};
}

}  // namespace

void CircleReq::login(const QString& login, const QString& password, quint32 version, quint16 sourcetype,
                      const QString& deviceID, const QString& deviceToken, const QString& host, quint16 port,
                      bool clearSendList) {
  AppLogin record;
  record.mState = 2;
  record.mUsername = login;
  record.mPassword = password.toLower();
  record.mVersion = version;
  record.mMaxCmd = quint16(CommandTable::appServer().highest);
  record.mSourcetype = sourcetype;
  record.divice_token = deviceToken;
  record.divice_id = deviceID;
  record.mLoginId = newLoginId();
  logIn(30002, record, host, port, clearSendList);
}

void CircleReq::logout() { send(30004, BareHeader()); }

void CircleReq::sendDongtai(quint32 sourceId, quint32 sourceContactid, const QString& content,
                            const QString& dongtaiPosition, const QString& positionInfo,
                            const QString& atInfos, quint32 recvType, const QString& dongtaiRecvDeptIds,
                            const QStringList& attachs, quint32 transid, quint32 clientId, const Fail& fail) {
  DongtaiSend record;
  record.transid = transid;
  record.clientId = clientId;
  record.content = content;
  record.source_contactid = sourceContactid;
  record.source_sid = sourceId;
  if (dongtaiPosition.contains(',')) {
    record.is_position = 0;
    record.positionPacket = positionPacket(dongtaiPosition, positionInfo);
  }
  record.atInfos = AtInfo::parseWithString(atInfos);
  record.recv_type = recvType;
  if (recvType != 0) {
    for (const QString& id : dongtaiRecvDeptIds.split(',')) {
      record.recvDepPacket.recv_dep_ids.append(id.toUInt());
    }
  }
  for (const QString& attach : attachs) record.imagePackets.append(imagePacket(attach));
  send(30008, record, {}, fail);
}

void CircleReq::sendDongtaiDel(quint32 dongtaiId) { send(30010, about(dongtaiId, dongtaiId)); }

void CircleReq::sendDongtaiComment(quint32 dongtaiId, quint32 replyId, quint32 replyCommentId,
                                   const QString& content, const QString& atInfos, quint32 transid,
                                   quint32 clientId, const Fail& fail) {
  DongtaiCommentSend record;
  record.transid = transid;
  record.clientId = clientId;
  record.dongTaiSId = dongtaiId;
  record.replyId = replyId;
  record.replyCommentId = replyCommentId;
  record.content = content;
  record.atInfos = AtInfo::parseWithString(atInfos);
  send(30016, record, {}, fail);
}

void CircleReq::sendDongtaiZan(quint32 dongtaiId, quint32 transid) { send(30018, about(dongtaiId, transid)); }

void CircleReq::sendDongtaiCommentDel(quint32 commentId, quint32 transid) {
  send(30032, about(commentId, transid));
}

void CircleReq::readDongtaiMessage(quint32 messageId, quint32 transid, const Succ& succ, const Fail& fail) {
  send(30026, about(messageId, transid), succ, fail);
}

void CircleReq::deleteDongtaiMessage(quint32 messageId, quint32 transid) {
  deleteDongtaiMessages({messageId}, transid);
}

void CircleReq::deleteDongtaiMessages(const QList<quint32>& messageIds, quint32 transid) {
  DongtaiMessageDelete record;
  record.transid = transid;
  record.ids = messageIds;
  send(30028, record);
}

void CircleReq::deleteAllDongtaiMessage(quint32 maxId, quint32 transid) {
  DongtaiMessageDelete record;
  record.transid = transid;
  record.type = 1;
  record.maxId = maxId;
  send(30028, record);
}
