#pragma once

#include "platform/objects/stored_object.h"

#include <memory>
#include <QStringList>

class ChatBackground;
class DisplayContentInfo;
class FileTranslation;
class MapInfo;
class MessageNoneSid;
class Person;
class RecentChat;
class SaveContext;
enum RecentChatType : qint16;
struct Addressee;

// A conversation, a message in one, or an item that stands alone in the conversation list. Heirs say which;
// all of them share one table. A conversation repeats text, sender and time of its latest message.
class BaseChat : public StoredObject {
  ENTITY(BaseChat, StoredObject);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, style, Style);      // markers such as kAtMeFlag, joined
  ATTRIBUTE(QString, atInfos, AtInfos);  // who is mentioned and where
  ATTRIBUTE(objects::Time, logTime, LogTime);
  ATTRIBUTE(qint64, sendSid, SendSid);  // from the acknowledgement of a message sent
  ATTRIBUTE(qint64, recvSid, RecvSid);  // of a message received
  ATTRIBUTE(qint64, sid, Sid);          // of an item with an id of its own
  ATTRIBUTE(qint16, state, State);      // bits of ChatState
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  ATTRIBUTE(bool, isAutoReplay, IsAutoReplay);
  TO_ONE(Person, sender, Sender);
  TO_MANY(Person, partners, Partners, "joinChats");  // of conversations only
  TO_ONE(RecentChat, recentChat, RecentChat, "chat", objects::kCascade);
  TO_MANY(FileTranslation, fileTranslations, FileTranslations, "chat", objects::kCascade);
  TO_ONE(MapInfo, mapInfo, MapInfo, objects::kShared);  // a message and its conversation hold the same
  TO_ONE(ChatBackground, chatBackground, ChatBackground, "chat", objects::kCascade);
  INDEX("recvSid");
  INDEX("sendSid,recvSid");

  // What row it has in the conversation list, unless that stands for a call or the own computer; 0 for a
  // message.
  virtual RecentChatType kind() const { return {}; }
  // It has messages.
  bool isConversation() const;
  // That of a message; null for anything else.
  virtual BaseChat* conversation() const { return nullptr; }
  // A new message in this conversation, still empty; null for what is no conversation.
  virtual BaseChat* createMessage(SaveContext& /*save*/) { return nullptr; }
  // To whom a message goes, or whatever is written in a conversation.
  virtual Addressee addressee() const;
  // What the user has typed in a conversation and not sent.
  virtual QString inputContent() const { return {}; }

  bool hasAtMe() const;
  // The text as it is shown, with the mentions written out. Made on first use.
  const DisplayContentInfo& displayContentInfo() const;

  // The user can't write there any more: it is dissolved, or he has left it or was removed. Main thread.
  virtual bool isClosed() const { return false; }
  // The members who haven't been deleted. They are counted in the main context.
  QList<Person*> partnersExceptDeleted() const;
  int partnersExceptDeletedCount() const;

  // Drops files, mentions and place of a message whose row takes another one.
  void prepareForReuse(SaveContext& save);
  // Takes over what makes up the message. Files get rows of their own, a place is shared.
  void copyFromChat(const BaseChat& source, SaveContext& save);

  // Stores a new message of the user in this conversation, with the file at `attach` if there is one. It is
  // "sending" while the user is online, otherwise it has failed; CommManager::sendBaseChat() sends it. A line
  // that isn't meant for the server is a notice. Null for what is no conversation.
  BaseChat* sendText(const QString& text, bool isYWDataLineMsg, const QString& attach, quint32 fileId,
                     const QString& fileType, const QString& atInfos, bool isSendToServer, SaveContext& save);
  // What became of the message that was sent: the server has it under an id and a time of its own, or it
  // couldn't be sent.
  void sendSuccWithMessageNone(const MessageNoneSid& acknowledgement, SaveContext& save);
  void sendFailDealInContext(SaveContext& save);
  // Of a message that has just failed: who has deleted its conversation from the list finds it there again.
  void listFailure(SaveContext& save);
  // The server has told when this message was sent: it takes its place among the others, and the conversation
  // goes on showing the latest of them.
  void setServerTime(quint32 since1970, SaveContext& save);
  // The place of the message within the server's second, by the rules of message_time.h. Seconds since 2001.
  static double dbTimeWithChat(const BaseChat& message, quint32 serverTime, ObjectContext& context);

  // The user has opened the conversation or item: nothing of it is unread any more, and the server is told.
  // On the main thread.
  virtual void clearUnReadNumAndSaveIfNeed();
  // The same for what has come while a conversation is open; the server hears of it a little later, and once
  // for many messages.
  void readWhileOpen();
  // The same in a save, after which ReadReport::send() tells the server.
  void readInContext(SaveContext& save);
  // Forgets that the user was mentioned, in the conversation and all its messages.
  void clearSelfAndDetailsAtMeTagInContext(SaveContext& save);
  // The same for what another device has read, up to this message.
  void clearAtMeTagsUpTo(quint64 recvSid, SaveContext& save);

  // For the log: no text, no names.
  QString description() const;
  static QString stringFromOption(quint64 option, const QStringList& names);

  void willSave() override;
  void didChangeValueForKey(std::string_view key) override;
  void didTurnGone() override;

  // Made since the store was opened.
  bool isFirstInsert() const;

 protected:
  // What an item does when it is opened.
  void clearItem();

 private:
  void readAll(void (*report)());

  mutable std::shared_ptr<const DisplayContentInfo> displayContentInfo_;
};

// Markers in a message's style.
inline const QString kAtMeFlag = "AtMeFlag";                     // mentions the user
inline const QString kNoticeMessageFlag = "kNoticeMessageFlag";  // a line that was never sent
