#pragma once

#include "platform/objects/stored_object.h"

// A muted conversation, or a person whose feed is hidden.
class MessageNoHint : public StoredObject {
  ENTITY(MessageNoHint, StoredObject);
  ATTRIBUTE(qint16, type, Type);  // 0 person, 1 public group, 4 feed of a person
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(double, updateTime, UpdateTime);  // as the server gave it
  INDEX("chatId");
};
