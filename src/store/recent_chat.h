#pragma once

#include "platform/objects/stored_object.h"

class BaseChat;

// A row of the conversation list. It stands for a conversation or a single item.
class RecentChat : public StoredObject {
  ENTITY(RecentChat, StoredObject);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(qint16, level, Level);  // 0 in the list, 1 only in the list of its category
  ATTRIBUTE(objects::Time, lastUpdateTime, LastUpdateTime);
  ATTRIBUTE(qint64, unReadNum, UnReadNum);
  TO_ONE(BaseChat, chat, Chat, "recentChat");
  INDEX("type,level");
  INDEX("lastUpdateTime");
};
