#pragma once

#include "platform/objects/object_context.h"
#include "platform/objects/stored_object.h"
#include "store/feed/feed_rows.h"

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

  enum State : qint16 { kShown = 0, kTargetGone = 1, kDeleting = 3 };

  // Of their posts, the oldest notice first.
  static QList<qint64> dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context) {
    return feed::ids(context.distinct<MessageList>("dongTaiSId", predicate, "updateTime", fetchLimit));
  }
  // Those that the list of notices shows, and of them the new ones.
  static Predicate listed() { return {"state< %d and dongTaiSId != 0", 2}; }
  static Predicate unread() { return {"state < %d and isRead=0 and dongTaiSId != 0", 2}; }

  QString timeDesc() const { return feed::timeDesc(updateTime()); }
};
