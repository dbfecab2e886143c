#pragma once

#include <QList>
#include <QString>

class BaseChat;
class GroupChat;
class ObjectContext;
class Person;
class SaveContext;

// The way of a received message, file or notice into its conversation. It lives within one save: say where
// the message belongs, then add it. An older message joins the others in its place, but the conversation and
// its row go on showing the latest one.
class ReceivedMessage {
 public:
  // What the server still passes on right after the user has left a chat doesn't bring it back.
  static constexpr double kLeavingSeconds = 4;

  // Times on the wire count from 1970. `isRead`: on another of the user's devices.
  ReceivedMessage(quint64 recvSid, quint32 since1970, bool isRead, SaveContext& save);

  static bool isStored(quint64 recvSid, ObjectContext& context);
  static bool isOwn(qint64 personId);
  // Who isn't known yet gets a row, and the server is asked for the card.
  static Person* personWithId(qint64 personId, SaveContext& save);
  static GroupChat* groupChat(qint64 chatId, qint64 creatorId, SaveContext& save);

  // Where it belongs. The user's own messages, written on another device, stand with their receiver.
  void goToSingleChat(qint64 senderId, qint64 receiverId, bool isAutoReply = false);
  // False when nobody but the user is a member. Writing to a chat that the user has left brings it back.
  bool goToGroupChat(qint64 senderId, qint64 creatorId, qint64 chatId, const QList<quint32>& memberIds);
  // False when the user is no member. What he has missed was written while he was one.
  bool goToPublicGroup(qint64 senderId, qint64 chatId, bool wasMissed);
  void goTo(BaseChat* conversation, Person* sender);

  BaseChat* conversation() const { return conversation_; }
  // Nothing newer has been received there yet.
  bool isNews() const { return isNews_; }

  // A text and its files are messages of their own, in the order in which they are added.
  BaseChat* add(const QString& content);
  // Once it has been added: the conversation shows it, since nobody has written anything later.
  bool isLatest() const { return isLatest_; }

  // When somebody else's message has been read on another device, so has everything before it. Last of all.
  void clearReadElsewhere();
  // The same, whoever has sent it.
  void clearIfRead();

 private:
  void place(BaseChat& message);
  void showInConversation(const BaseChat& message);

  SaveContext& save_;
  const quint64 recvSid_;
  const quint32 since1970_;
  const bool isRead_;
  BaseChat* conversation_ = nullptr;
  Person* sender_ = nullptr;
  bool isNews_ = false;
  bool isLatest_ = false;
  bool isAutoReply_ = false;
  const BaseChat* first_ = nullptr;  // of the messages added, and the last one
  const BaseChat* last_ = nullptr;
};
