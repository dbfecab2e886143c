#pragma once

#include "api/requests/session_req.h"

// Requests to the app server about the feed. Ids of what the user writes are those that it has on the phone;
// the answers carry them.
class CircleReq : public SessionReq<CircleReq, kAppServerContext> {
 public:
  void login(const QString& login, const QString& password, quint32 version, quint16 sourcetype,
             const QString& deviceID, const QString& deviceToken, const QString& host, quint16 port,
             bool clearSendList);
  void logout();

  // The arguments as a post stores them: position "longitude,latitude" or empty, departments joined by ",",
  // and for each picture "id|bytes|height|width".
  void sendDongtai(quint32 sourceId, quint32 sourceContactid, const QString& content,
                   const QString& dongtaiPosition, const QString& positionInfo, const QString& atInfos,
                   quint32 recvType, const QString& dongtaiRecvDeptIds, const QStringList& attachs,
                   quint32 transid, quint32 clientId, const Fail& fail = {});
  void sendDongtaiDel(quint32 dongtaiId);
  void sendDongtaiComment(quint32 dongtaiId, quint32 replyId, quint32 replyCommentId, const QString& content,
                          const QString& atInfos, quint32 transid, quint32 clientId, const Fail& fail = {});
  void sendDongtaiZan(quint32 dongtaiId, quint32 transid);
  // A comment, or a like.
  void sendDongtaiCommentDel(quint32 commentId, quint32 transid);

  // Notices about the feed: all up to this one are read.
  void readDongtaiMessage(quint32 messageId, quint32 transid, const Succ& succ = {}, const Fail& fail = {});
  void deleteDongtaiMessage(quint32 messageId, quint32 transid);
  void deleteDongtaiMessages(const QList<quint32>& messageIds, quint32 transid);
  void deleteAllDongtaiMessage(quint32 maxId, quint32 transid);

  // Posts and notices are never fetched: the server sends them by itself. Each of these answers whether a
  // request has left, so that nobody waits for an answer.
  bool selectDongtais(const QList<qint64>& /*missing*/, const QStringList& /*commentIds*/,
                      quint32 /*transId*/) {
    return false;
  }
  bool listFriendDongtai(quint32 /*personId*/, quint32 /*updateTime*/) { return false; }
  bool selectDongtaiMessages(const QList<qint64>& /*ids*/, quint32 /*transid*/) { return false; }
};
