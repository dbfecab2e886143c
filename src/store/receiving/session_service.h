#pragma once

#include "protocol/codec/context_names.h"
#include "protocol/session/dispatch/service_object.h"

#include <QString>

class AfficheReceiptRemind;
class BaseChat;
class ChatAddVo;
class ChatExitNotification;
class LocationRecVo;
class LocationSendVo;
class MessageGet;
class MessageListSync;
class NoHintResult;
class NoHintVo;
class OARecVo;
class OfflineFileFeedback;
class ReadStateSet;
class ReadStateSync;
class SaveContext;
class SendOffLineFile;
class SendOffLineFileGroup;
class StoredRecord;
class TempChatAnswerHandle;

// The chat service: what the message server sends about messages goes into the store here, each record in one
// save, and the user hears of it afterwards. It keeps nothing itself; fetched messages wait in
// FetchedMessages until all have come. Handlers run on the session's service queue.
class SessionService : public ServiceObject {
 public:
  SessionService();

  // Sound and vibration, where the user wants them; not while the own computer tells of everything. Main
  // thread.
  static void alertSound();
  // The user hears of something new: by that sound while the window is in sight, and by a notice of the
  // desktop about the conversation or item, if there is one, while it isn't the active window. Main thread.
  static void alert(BaseChat* chat);
  // Stores a request about friends or groups, or the answer to one. The sound comes also when it was known
  // already; then `follow` runs on the main thread. Nothing follows a failed save.
  static void storeRequest(const std::shared_ptr<StoredRecord>& record, std::function<void()> follow = {});

  // Live messages and files

  void saveChatWithBaseChatRecvVo(const std::shared_ptr<StoredRecord>& record);
  void saveChatWithBaseChatRecvVo(const std::shared_ptr<StoredRecord>& record, bool alertSound);
  void handleOffLineFile(const std::shared_ptr<SendOffLineFile>& record);
  void handleOffLineFile(const std::shared_ptr<SendOffLineFile>& record, bool alertSound);
  void handleOffLineFileGroup(const std::shared_ptr<SendOffLineFileGroup>& record);
  void handleOffLineFileGroup(const std::shared_ptr<SendOffLineFileGroup>& record, bool alertSound);
  void handleOfflineFileFeedback(const std::shared_ptr<OfflineFileFeedback>& record);
  void chatAddNotify(const std::shared_ptr<ChatAddVo>& record, double recvTime);
  void chatAddNotify(const std::shared_ptr<ChatAddVo>& record, double recvTime, bool alertSound);
  void chatExitNotify(const std::shared_ptr<ChatExitNotification>& record, double recvTime);
  void chatExitNotify(const std::shared_ptr<ChatExitNotification>& record, double recvTime, bool alertSound);
  void handleTempChatAnswer(const std::shared_ptr<TempChatAnswerHandle>& record);
  void handleRecvLocationMessage(const std::shared_ptr<LocationRecVo>& record);
  void handleYWTeamMsgSync(const std::shared_ptr<StoredRecord>& record);
  void handleGetOAMessage(const std::shared_ptr<OARecVo>& record);
  void handleAfficheReceiptRemind(const std::shared_ptr<AfficheReceiptRemind>& record);

  // What the server has kept while the user was away

  void handleMessageListSync(const std::shared_ptr<MessageListSync>& record);
  void handleMessageGet(const std::shared_ptr<MessageGet>& record);
  // All that was asked for has come, and is stored.
  void offlineMsgEnd();
  // While missed messages come, those of this conversation come next: the user has opened it. Any thread.
  static void fetchFirst(const BaseChat& chat);
  // Stores what has come so far, at a logout and at the end of the program. Any thread.
  static void keepFetched();

  // Read states, muted chats and what the user may send

  void handleReadStateSet(const std::shared_ptr<ReadStateSet>& record);
  void handleReadStateSync(const std::shared_ptr<ReadStateSync>& record);
  void handleSetNoHint(const std::shared_ptr<NoHintResult>& record);
  void handleSelectNoHint(const std::shared_ptr<NoHintVo>& record);
  void handleContactSendProhibitedNotify();
  void handleContactSendUnProhibitedNotify();
  void handleContactSendFileProhibitedNotify();
  void handleContactSendFileUnProhibitedNotify();
};

// The object is a list of the ChatExitNotification, in a shared pointer, and 23.
inline const QString kChatExitNotification = "kChatExitNotification";
// The object is the id of one of the messages, as decimal text.
inline const QString kMessageSyncEndNotice = "kMessageSyncEndNotice";
// What the server has sent at once is stored, and more is missing. The object is the id of the last one.
inline const QString kMessagesComeNotice = "kMessagesComeNotice";
inline const QString kChatInfoNoHintNotify = "kChatInfoNoHintNotify";
