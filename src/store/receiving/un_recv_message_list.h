#pragma once

#include "platform/objects/predicate.h"
#include "platform/objects/stored_object.h"

#include <optional>

class BaseChat;
class SaveContext;

// A message that the server has announced and that was not fetched.
class UnRecvMessageList : public StoredObject {
  ENTITY(UnRecvMessageList, StoredObject);
  ATTRIBUTE(qint32, type, Type);  // of message_kind
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(qint64, personId, PersonId);  // partner, or creator of the chat; 0 in public groups
  ATTRIBUTE(quint64, sendSid, SendSid);
  ATTRIBUTE(quint64, recvSid, RecvSid);
  ATTRIBUTE(bool, read, Read);
  ATTRIBUTE(bool, recvWhenLogin, RecvWhenLogin);
  INDEX("recvSid");
  INDEX("personId,chatId,type,read");
  INDEX("type,read");

  static constexpr int kFetchedAtOnce = 20;  // of each conversation

  // Whether its public group is still to be told of.
  bool waitsForGroup() const;

  // All those of a conversation.
  static Predicate ofConversation(const BaseChat& chat);
  // The unread ones of a conversation up to a message of it, or all of an item's kind. None for what the
  // server doesn't announce.
  static std::optional<Predicate> unReadPredicateWithChat(const BaseChat* chat, qint64 lastRecvSid);
  static int unReadNumWithChat(const BaseChat* chat);
  // Returns at once.
  static void clearUnReadNumWithChat(const BaseChat* chat, qint64 lastRecvSid);
  static void clearUnReadNumWithChat(const BaseChat* chat, qint64 lastRecvSid, SaveContext& save);
};
