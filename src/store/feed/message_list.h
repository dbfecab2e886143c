#pragma once

#include "platform/objects/stored_object.h"

// Someone's answer to the user's posts or comments.
class MessageList : public StoredObject {
  ENTITY(MessageList, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, dongTaiSId, DongTaiSId);
  ATTRIBUTE(qint64, commentSId, CommentSId);
  ATTRIBUTE(qint64, fromId, FromId);
  ATTRIBUTE(qint64, toId, ToId);
  ATTRIBUTE(qint64, type, Type);  // as the server numbers them; -1 holds a place
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(qint16, state, State);  // 1 what it speaks of is gone, 3 being deleted
  ATTRIBUTE(bool, isRead, IsRead);
  INDEX("sId");
  INDEX("dongTaiSId");
};
