#include "service/messages/chat_desk.h"

#include "protocol/codec/records/message_ack.h"
#include "service/messages/sync_notice.h"
#include "service/people/group_desk.h"
#include "store/records/members/chat_add_vo.h"
#include "store/records/members/chat_exit_notification.h"
#include "store/records/members/chat_exit_vo.h"
#include "store/records/messages/destination.h"
#include "store/records/messages/location_rec_vo.h"
#include "store/records/messages/location_send_vo.h"
#include "store/records/sync/message_kind.h"
#include "store/records/sync/message_status_sync.h"
#include "store/records/sync/message_sync_request.h"
#include "store/records/sync/no_hint_result.h"
#include "store/records/sync/no_hint_vo.h"
#include "store/records/sync/set_no_hint_vo.h"
#include "transfer/records/offline_file_feedback.h"
#include "transfer/records/send_off_line_file.h"
#include "transfer/records/send_off_line_file_group.h"

#include <set>

namespace {

void writeText(ByteWriter& writer, const QString& text) {
  const QByteArray bytes = text.toUtf8() + '\0';
  writer.writeInt32(quint32(bytes.size()));
  writer.writeData(bytes);
}

}  // namespace

ChatDesk::ChatDesk(SessionServer& server, PostOffice& post, GroupDesk& groups)
    : server_(server), post_(post), groups_(groups) {
  answerMessages();
  answerFiles();
  answerMembers();
  answerSynchronisation();
  answerMuting();
}

void ChatDesk::sendText(quint32 senderId, BaseChatSendVo text, quint32 time) {
  Post message;
  message.sendSid = post_.nextId();
  message.time = time;
  text.countFields();
  passText(senderId, std::move(text), message, nullptr);
}

void ChatDesk::sendFile(quint32 senderId, quint32 receiverId, quint32 fileId, quint32 size,
                        const QString& name, quint32 time) {
  Post message{.cmd = 41,
               .isWhole = true,
               .sendSid = post_.nextId(),
               .recvSid = post_.nextId(),
               .time = time,
               .senderId = senderId};
  SendOffLineFile file;
  file.isPushed = true;
  file.setCmd(message.cmd);
  file.setEnvelope(message.recvSid, time, false);
  file.mFrom = senderId;
  file.mTo = receiverId;
  file.mFileId = fileId;
  file.mFileSizeLow = size;
  file.mFileName = name;
  message.content = file.toData();
  post_.deliver(receiverId, {message_kind::kFile, senderId}, message);
  if (receiverId != senderId) post_.deliver(senderId, {message_kind::kFile, receiverId}, message);
}

void ChatDesk::sendOaNotice(quint32 receiverId, const QString& system, const QString& sender,
                            const QString& title, const QString& html, quint32 time) {
  ByteWriter notice;
  notice.writeInt32(time);
  for (const QString& text : {system, QString(), sender, title, html}) writeText(notice, text);
  const quint64 sid = post_.nextId();
  post_.deliver(receiverId, {message_kind::kOfficeMessage},
                {.cmd = 126, .content = notice.take(), .sendSid = sid, .recvSid = sid, .time = time});
}

void ChatDesk::sendSystemMessage(quint32 receiverId, const QString& subject, const QString& text,
                                 quint32 time) {
  ByteWriter styleWriter;
  for (const quint32 field : {0U, 0U, time}) styleWriter.writeInt32(field);  // version, expiry, time
  writeText(styleWriter, subject);
  const QByteArray style = styleWriter.take();

  ByteWriter message;
  // Its type, no sender, two ids of which the second names the kinds of client, and the style.
  for (const quint32 field : {4U, 0U, 2U, receiverId, 0U, quint32(style.size())}) message.writeInt32(field);
  message.writeData(style);
  writeText(message, "<p>" + text.toHtmlEscaped() + "</p>");
  message.writeInt32(1);  // the plain text travels as an attachment
  writeText(message, "text");
  writeText(message, text);
  const quint64 sid = post_.nextId();
  post_.deliver(receiverId, {message_kind::kSystemMessage},
                {.cmd = 17, .content = message.take(), .sendSid = sid, .recvSid = sid, .time = time});
}

void ChatDesk::passText(quint32 senderId, BaseChatSendVo text, Post message, const ClientSession* origin) {
  text.senderId = message.senderId = senderId;
  message.cmd = 74;
  message.recvSid = post_.nextId();
  const auto pass = [&](const QList<quint32>& persons, const Conversation& conversation) {
    message.content = text.toData();
    std::set<quint32> everybody(persons.begin(), persons.end());
    everybody.insert(senderId);
    for (const quint32 person : everybody) {
      post_.deliver(person, conversation, message, person == senderId ? origin : nullptr);
    }
  };
  const quint32 first = text.recverIds.value(0);
  const quint32 second = text.recverIds.value(1);
  switch (text.type) {
    case destination::kSingleChat:
      message.content = text.toData();
      post_.deliver(first, {message_kind::kSingleChat, senderId}, message);
      if (first != senderId) post_.deliver(senderId, {message_kind::kSingleChat, first}, message, origin);
      break;
    case destination::kGroupChat:
      pass(text.recverIds.sliced(std::min<qsizetype>(2, text.recverIds.size())),
           {message_kind::kGroupChat, 0, first, second});
      break;
    case destination::kBroadcast:
      // Broadcasts arrive in the earlier form, which has other attachments.
      message.cmd = 17;
      text.files.clear();
      text.countFields();
      pass(text.recverIds, {message_kind::kBroadcast});
      break;
    case destination::kPublicGroup:
      if (groups_.isMember(first, senderId))
        pass(groups_.members(first), {message_kind::kPublicGroup, 0, 0, first});
      break;
    default:
      pass({}, {message_kind::kOwnText});
  }
}

void ChatDesk::answerMessages() {
  for (const quint16 cmd : {quint16(74), quint16(17)}) {
    server_.answer<BaseChatSendVo>(cmd, [this](const Request& from, const BaseChatSendVo& text) {
      Post message;
      message.sendSid = from.sid;
      message.time = from.time;
      passText(from.personId(), text, message, &from.session);
    });
  }
  server_.answer<LocationSendVo>(245, [this](const Request& from, LocationSendVo place) {
    place.senderId = from.personId();
    const Post message = packed(from, 245, place);

    LocationRecVo receipt;
    receipt.setCmd(243);
    receipt.mSidHigh = quint32(message.sendSid >> 32);
    receipt.mSidLow = quint32(message.sendSid);
    receipt.mRidHigh = quint32(message.recvSid >> 32);
    receipt.mRidLow = quint32(message.recvSid);
    from.session.push(receipt);

    const quint32 first = place.flags.value(0);
    if (place.type == destination::kSingleChat) {
      deliverToPartner(from, message_kind::kLocation, first, message);
    } else if (place.type == destination::kGroupChat) {
      deliver(from, place.flags.sliced(std::min<qsizetype>(3, place.flags.size())),
              {message_kind::kLocationToChat, 0, first, place.flags.value(1)}, message);
    } else if (place.type == destination::kPublicGroup && groups_.isMember(first, from.personId())) {
      deliver(from, groups_.members(first), {message_kind::kLocationToChat, 0, 0, first}, message);
    }
  });
}

void ChatDesk::answerFiles() {
  server_.answer<SendOffLineFile>(41, [this](const Request& from, SendOffLineFile file) {
    file.mFrom = from.personId();
    deliverToPartner(from, message_kind::kFile, file.mTo, whole(from, 41, file));
  });
  server_.answer<SendOffLineFile>(226, [this](const Request& from, SendOffLineFile file) {
    file.mFrom = file.mTo = from.personId();
    deliver(from, {}, {message_kind::kOwnFile}, whole(from, 224, file));
  });
  server_.answer<SendOffLineFileGroup>(43, [this](const Request& from, SendOffLineFileGroup file) {
    file.senderId = from.personId();
    const bool isPublicGroup = file.createrId == 0;
    if (isPublicGroup && !groups_.isMember(file.chatId, from.personId())) return;
    deliver(from, isPublicGroup ? groups_.members(file.chatId) : file.partnerIds,
            {message_kind::kFileToChat, 0, file.createrId, file.chatId}, packed(from, 43, file));
  });
  server_.answer<OfflineFileFeedback>(270, [this](const Request& from, OfflineFileFeedback feedback) {
    feedback.fromId = from.personId();
    Post message = whole(from, 270, feedback);
    // Its id stands in fields of its own.
    feedback.sidHigh = quint32(message.recvSid >> 32);
    feedback.sidLow = quint32(message.recvSid);
    feedback.sendTime = from.time;
    message.content = feedback.toData();
    post_.deliver(feedback.toId, {message_kind::kFileFeedback, from.personId()}, message);
  });
}

void ChatDesk::answerMembers() {
  server_.answer<ChatAddVo>(21, [this](const Request& from, const ChatAddVo& change) {
    deliver(from, change.partnerIds + change.addIds,
            {message_kind::kChatAdd, 0, change.creatId, change.chatId}, packed(from, 21, change));
  });
  server_.answer<ChatExitVo>(23, [this](const Request& from, const ChatExitVo& exit) {
    ChatExitNotification notice;
    notice.mStartId = exit.creatId;
    notice.mChatId = exit.chatId;
    notice.mId = from.personId();
    deliver(from, exit.partnerIds, {message_kind::kChatExit, 0, exit.creatId, exit.chatId},
            whole(from, 23, notice));
  });
}

void ChatDesk::answerSynchronisation() {
  server_.answer<MessageSyncRequest>(211, [this](const Request& from, const MessageSyncRequest& request) {
    from.session.push(post_.list(from.personId(), quint64(request.mRecvSidHigh) << 32 | request.mRecvSidLow));
  });
  server_.answer<MessageStatusSync>(213, [this](const Request& from, const MessageStatusSync& request) {
    post_.fetch(from.session, request.recvSids);
  });
  server_.answer<ReadStateSet>(215, [this](const Request& from, ReadStateSet states) {
    post_.markRead(from.personId(), states);
    states.setCmd(215);
    states.isPushed = true;
    states.readStates.removeIf(
        [](const ReadState& state) { return state.type == message_kind::kFriendRequest; });
    states.countFields();
    if (states.count > 0) server_.pushToOthers(from.session, states);
  });
  server_.answer<MessageAck>(217, [this](const Request& from, const MessageAck& request) {
    from.session.push(post_.readStates(from.personId(), request.mAck));
  });
}

void ChatDesk::answerMuting() {
  server_.answer<SetNoHintVo>(166, [this](const Request& from, const SetNoHintVo& change) {
    NoHintResult result;
    result.setCmd(167);
    result.transid = change.transid;
    result.state = 1;
    result.update_time = muteTime_.ofNextChange();
    // 2, 3 and 5 end what 0, 1 and 4 begin.
    const bool isOn = change.type == 0 || change.type == 1 || change.type == 4;
    const quint32 type = isOn ? change.type : change.type == 5 ? 4 : change.type - 2;
    for (const quint32 id : change.personList) {
      mutes_[from.personId()][{type, id}] = {isOn, result.update_time};
    }
    from.session.push(result);
    server_.pushToOthers(from.session, syncNotice(4, result.update_time));
  });
  server_.answer<MessageAck>(168, [this](const Request& from, const MessageAck& request) {
    NoHintVo list;
    list.setCmd(169);
    list.lastUpdateTime = request.mAck;
    for (const auto& [key, mute] : mutes_[from.personId()]) {
      if (mute.time <= request.mAck) continue;
      const auto [type, id] = key;
      list.lastUpdateTime = std::max(list.lastUpdateTime, mute.time);
      if (type == 0) (mute.isOn ? list.personList : list.cancelPersonList).append(id);
      if (type == 1) (mute.isOn ? list.groupList : list.cancelGroupList).append(id);
      if (type == 4) (mute.isOn ? list.dongTaiList : list.cancelDongTaiList).append(id);
    }
    list.countFields();
    from.session.push(list);
  });
}

Post ChatDesk::packed(const Request& from, quint16 cmd, const Parser& record) {
  return {cmd, record.toData(), false, from.sid, post_.nextId(), from.time, from.personId()};
}

Post ChatDesk::whole(const Request& from, quint16 cmd, Parser& record) {
  const quint64 recvSid = post_.nextId();
  record.isPushed = true;
  record.setCmd(cmd);
  record.setEnvelope(recvSid, from.time, false);
  return {cmd, record.toData(), true, from.sid, recvSid, from.time, from.personId()};
}

void ChatDesk::deliver(const Request& from, const QList<quint32>& persons, const Conversation& conversation,
                       const Post& post) {
  std::set<quint32> everybody(persons.begin(), persons.end());
  everybody.insert(from.personId());
  for (const quint32 person : everybody) {
    post_.deliver(person, conversation, post, person == from.personId() ? &from.session : nullptr);
  }
}

void ChatDesk::deliverToPartner(const Request& from, quint32 kind, quint32 partnerId, const Post& post) {
  post_.deliver(partnerId, {kind, from.personId()}, post);
  if (partnerId != from.personId()) post_.deliver(from.personId(), {kind, partnerId}, post, &from.session);
}
