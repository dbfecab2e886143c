#pragma once

#include "api/requests/session_req.h"
#include "store/records/sync/read_state_set.h"
#include "transfer/records/attach_info_vo.h"

// Requests to the message server: login, and everything about messages.
class WSChatReq : public SessionReq<WSChatReq, kWServerContext> {
 public:
  // `city` is what the route server tells of the user's city. `isAutoReconnect`: this run has been logged in
  // before.
  void login(const QString& login, const QString& password, const QString& host, quint16 port,
             quint32 version, quint16 sourceType, const QString& deviceID, quint32 city, bool mulOnline,
             bool isAutoReconnect, bool clearSendList, quint16 clientId);
  void logout();

  // `type`: 1 one person, 2 chat (createrId, chatId), 3 broadcast, 5 public group (chatId), others a line to
  // the user's own computer. Types 4 and 6 cannot be sent: nothing happens, and neither block runs.
  void sendMessageWithType(quint32 type, quint32 senderId, quint32 createrId, quint32 chatId,
                           const QList<quint32>& recverIds, const QString& context,
                           const QList<AttachInfoVo>& files, const QString& atInfos, const Succ& succ,
                           const Fail& fail);
  // `flags` say to whom, by the type as above: the person; creator, chat, number of members and the members;
  // the group.
  void sendLocationWithType(quint32 type, const QList<quint32>& flags, double jingdu, double weidu,
                            double scale, const QString& remark, quint32 senderId, const Succ& succ,
                            const Fail& fail);

  void chatAddPartner(const QList<quint32>& addIds, quint32 createrId, quint32 chatId,
                      const QList<quint32>& partnerIds, const Succ& succ, const Fail& fail);
  void chatExitWithCreaterId(quint32 createrId, quint32 chatId, const QList<quint32>& partnerIds,
                             const Succ& succ, const Fail& fail);

  void uploadFileMsgWithSenderId(quint32 senderId, const QList<quint32>& recvIds, quint32 fileId,
                                 quint64 fileSize, const QString& fileName, const Succ& succ,
                                 const Fail& fail);
  void uploadFileMsgWithCreaterId(quint32 createrId, quint32 chatId, quint32 senderId,
                                  const QList<quint32>& recvIds, const QList<quint32>& partnerIds,
                                  quint32 fileId, quint64 fileSize, const QString& fileName, const Succ& succ,
                                  const Fail& fail);
  void fileDownloadedFeedbackWithFromId(quint32 fromId, quint32 toId, quint32 fileId, quint64 fileSize,
                                        const QString& fileName);

  void messageListSync(quint64 lastRecvSid);
  void getMessage(const QList<quint64>& recvSids, const Succ& succ, const Fail& fail);
  void readStateSet(const ReadStateSet& states, const Succ& succ = {}, const Fail& fail = {});
  quint32 setNoHint(quint32 type, const QList<quint32>& ids, quint32 transid);
};
