#pragma once

#include <QList>
#include <QString>

class BaseChat;
class GroupChat;
class ObjectContext;
class Person;
class SaveContext;

// The way of a received message, file or notice into its conversation. It lives within one save: say where
// the message belongs, then add it. Conversations only move forward: an older message joins the others, but
// the conversation and its row go on showing the newer one.
class ReceivedMessage {
 public:
  // Times on the wire count from 1970. `isRead`: on another of the user's devices.
  ReceivedMessage(quint64 recvSid, quint32 since1970, bool isRead, SaveContext& save);

  // The server may send anything twice.
  static bool isStored(quint64 recvSid, ObjectContext& context);
  static bool isOwn(qint64 personId);
  // Who isn't known yet gets a row, and the server is asked for the card.
  static Person* personWithId(qint64 personId, SaveContext& save);
  static GroupChat* groupChat(qint64 chatId, qint64 creatorId, SaveContext& save);

  // Where it belongs. The user's own messages, written on another device, stand with their receiver.
  void goToSingleChat(qint64 senderId, qint64 receiverId, bool isAutoReply = false);
  // False when nobody but the user is a member. Writing to a chat that the user has left brings it back.
  bool goToGroupChat(qint64 senderId, qint64 creatorId, qint64 chatId, const QList<quint32>& memberIds);
  // False when the user is no member.
  bool goToPublicGroup(qint64 senderId, qint64 chatId);
  void goTo(BaseChat* conversation, Person* sender);

  BaseChat* conversation() const { return conversation_; }
  // The conversation shows nothing newer.
  bool isNewest() const { return isNewest_; }

  // A text and its files are messages of their own, in the order in which they are added. Behind those that
  // the conversation has in the same second, or else just at the server's time.
  enum Place { kBehindOthers, kAtServerTime };
  BaseChat* add(const QString& content, Place place = kBehindOthers);

  // When somebody else's message has been read on another device, so has everything before it. Last of all.
  void clearReadElsewhere();
  // The same, whoever has sent it.
  void clearIfRead();

 private:
  void showInConversation(const BaseChat* message);

  SaveContext& save_;
  const quint64 recvSid_;
  const quint32 since1970_;
  const bool isRead_;
  BaseChat* conversation_ = nullptr;
  Person* sender_ = nullptr;
  bool isNewest_ = false;
  bool isAutoReply_ = false;
  double time_ = 0;  // of the first part, since 2001
  int parts_ = 0;
};
