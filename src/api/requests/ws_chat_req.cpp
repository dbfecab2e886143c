#include "api/requests/ws_chat_req.h"

#include "protocol/codec/records/bare_header.h"
#include "protocol/codec/records/login_handle.h"
#include "protocol/session/engine/command_table.h"
#include "store/records/members/chat_add_vo.h"
#include "store/records/members/chat_exit_vo.h"
#include "store/records/messages/base_chat_send_vo.h"
#include "store/records/messages/location_send_vo.h"
#include "store/records/sync/message_status_sync.h"
#include "store/records/sync/message_sync_request.h"
#include "store/records/sync/set_no_hint_vo.h"
#include "transfer/records/offline_file_feedback.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/records/send_off_line_file_group.h"
#include "utilities/device.h"

namespace {

constexpr qsizetype kLongestFileName = 80;

// The end of a name, where its extension stands; never beginning within a character.
QString endOfName(const QString& name) {
  QString end = name.right(kLongestFileName);
  if (!end.isEmpty() && end.front().isLowSurrogate()) end.remove(0, 1);
  return end;
}

QString decimal(double number) { return QString::number(number, 'f', 6); }

}  // namespace

void WSChatReq::login(const QString& login, const QString& password, const QString& host, quint16 port,
                      quint32 version, quint16 sourceType, const QString& deviceID, quint32 city,
                      bool mulOnline, bool isAutoReconnect, bool clearSendList, quint16 clientId) {
  LoginHandle record;
  record.mMessage.mSessionID = isAutoReconnect;
  record.mState = 2;
  record.mUsername = login;
  record.mPassword = password.toLower();
  record.mVersion = version;
  record.mMaxCmd = quint16(CommandTable::imServer().highest);
  record.mSourcetype = sourceType;
  record.divice_token = application::deviceToken();
  record.divice_id = deviceID;
  record.mLoginId = newLoginId();
  record.city = city;
  record.mul_online = mulOnline;
  record.mClientId = clientId;
  logIn(3, record, host, port, clearSendList);
}

void WSChatReq::logout() { send(5, BareHeader()); }

void WSChatReq::sendMessageWithType(quint32 type, quint32 senderId, quint32 createrId, quint32 chatId,
                                    const QList<quint32>& recverIds, const QString& context,
                                    const QList<AttachInfoVo>& files, const QString& atInfos,
                                    const Succ& succ, const Fail& fail) {
  if (type == 4 || type == 6) return;
  const bool isBroadcast = type == 3;
  BaseChatSendVo record;
  record.type = type;
  record.senderId = senderId;
  if (type == 2) record.recverIds = {createrId, chatId};
  if (type == 5) record.recverIds = {chatId};
  record.recverIds += recverIds;
  record.context = context;
  if (isBroadcast) {
    QStringList ids;
    for (quint32 id : recverIds) ids.append(QString::number(id));
    record.context = ids.join(',') + '\n' + context;
  }
  record.files = files;
  record.atInfos = YWChatInfo::parseWithString(atInfos);
  send(isBroadcast ? 17 : 74, record, succ, fail);
}

void WSChatReq::sendLocationWithType(quint32 type, const QList<quint32>& flags, double jingdu, double weidu,
                                     double scale, const QString& remark, quint32 senderId, const Succ& succ,
                                     const Fail& fail) {
  LocationSendVo record;
  record.type = type;
  record.flags = flags;
  record.jingdu = decimal(jingdu);
  record.weidu = decimal(weidu);
  record.scale = decimal(scale);
  record.remark = remark;
  record.senderId = senderId;
  send(245, record, succ, fail);
}

void WSChatReq::chatAddPartner(const QList<quint32>& addIds, quint32 createrId, quint32 chatId,
                               const QList<quint32>& partnerIds, const Succ& succ, const Fail& fail) {
  ChatAddVo record;
  record.creatId = createrId;
  record.chatId = chatId;
  record.partnerIds = partnerIds;
  record.addIds = addIds;
  send(21, record, succ, fail);
}

void WSChatReq::chatExitWithCreaterId(quint32 createrId, quint32 chatId, const QList<quint32>& partnerIds,
                                      const Succ& succ, const Fail& fail) {
  ChatExitVo record;
  record.creatId = createrId;
  record.chatId = chatId;
  record.partnerIds = partnerIds;
  send(23, record, succ, fail);
}

void WSChatReq::uploadFileMsgWithSenderId(quint32 senderId, const QList<quint32>& recvIds, quint32 fileId,
                                          quint64 fileSize, const QString& fileName, const Succ& succ,
                                          const Fail& fail) {
  SendOffLineFile record;
  record.mFrom = senderId;
  record.mTo = recvIds.value(0);
  record.mFileId = fileId;
  record.mFileSizeHigh = quint32(fileSize >> 32);
  record.mFileSizeLow = quint32(fileSize);
  record.mFileName = fileName;
  // What the user sends to himself goes to his computer.
  send(record.mFrom == record.mTo ? 226 : 41, record, succ, fail);
}

void WSChatReq::uploadFileMsgWithCreaterId(quint32 createrId, quint32 chatId, quint32 senderId,
                                           const QList<quint32>& recvIds, const QList<quint32>& partnerIds,
                                           quint32 fileId, quint64 fileSize, const QString& fileName,
                                           const Succ& succ, const Fail& fail) {
  SendOffLineFileGroup record;
  record.senderId = senderId;
  record.receiverIds = recvIds;
  record.partnerIds = partnerIds;
  record.createrId = createrId;
  record.chatId = chatId;
  record.fileId = fileId;
  record.fileSizeHigh = quint32(fileSize >> 32);
  record.fileSizeLow = quint32(fileSize);
  record.fileName = fileName;
  record.countFields();
  // The bytes behind this field: seven numbers, the members and the name.
  record.dataLen = 28 + 4 * record.chatPartnerCount + record.fileNameSize;
  send(43, record, succ, fail);
}

void WSChatReq::fileDownloadedFeedbackWithFromId(quint32 fromId, quint32 toId, quint32 fileId,
                                                 quint64 fileSize, const QString& fileName) {
  OfflineFileFeedback record;
  record.fromId = fromId;
  record.toId = toId;
  record.fileId = fileId;
  record.sizeHigh = quint32(fileSize >> 32);
  record.sizeLow = quint32(fileSize);
  record.recvType = 1;
  record.fileName = endOfName(fileName);
  send(270, record);
}

void WSChatReq::messageListSync(quint64 lastRecvSid) {
  MessageSyncRequest record;
  record.mRecvSidHigh = quint32(lastRecvSid >> 32);
  record.mRecvSidLow = quint32(lastRecvSid);
  send(211, record);
}

void WSChatReq::getMessage(const QList<quint64>& recvSids, const Succ& succ, const Fail& fail) {
  if (recvSids.isEmpty()) return;
  MessageStatusSync record;
  record.recvSids = recvSids;
  send(213, record, succ, fail);
}

void WSChatReq::readStateSet(const ReadStateSet& states, const Succ& succ, const Fail& fail) {
  if (states.count > 0) send(215, states, succ, fail);
}

quint32 WSChatReq::setNoHint(quint32 type, const QList<quint32>& ids, quint32 transid) {
  SetNoHintVo record;
  record.type = type;
  record.personList = ids;
  return sendWithTransid(166, record, transid);
}
