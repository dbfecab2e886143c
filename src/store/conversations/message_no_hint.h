#pragma once

#include "platform/objects/predicate.h"
#include "platform/objects/stored_object.h"

class BaseChat;
class ObjectContext;

// A muted conversation, or a person whose feed is hidden.
class MessageNoHint : public StoredObject {
  ENTITY(MessageNoHint, StoredObject);
  ATTRIBUTE(qint16, type, Type);  // a Kind
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(double, updateTime, UpdateTime);  // as the server gave it
  INDEX("chatId");

  // As the server numbers them.
  enum Kind : qint16 { kPerson = 0, kPublicGroup = 1, kFeed = 4 };

  // Only conversations with one person and public groups can be muted.
  static bool isNoHintWithBaseChat(const BaseChat* chat, ObjectContext& context);
  // In what is stored at this moment.
  static bool isNoHintWithBaseChat(const BaseChat* chat);
  static bool isNoHintWithPersonId(qint64 personId);
  static bool isNoHintDongTaiWithPersonId(qint64 personId);

  static QList<qint64> personIdsWithNoHintDongTai(ObjectContext& context);
  static QList<qint64> personIdsWithNoHintDongTai();
  // The condition on posts, without those of hidden authors.
  static Predicate noHintDongTaiPredicate(const Predicate& predicate);
};
