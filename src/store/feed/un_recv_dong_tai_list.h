#pragma once

#include "platform/objects/object_context.h"
#include "platform/objects/stored_object.h"
#include "store/feed/feed_rows.h"

// A post that the server has announced and that was not fetched.
class UnRecvDongTaiList : public StoredObject {
  ENTITY(UnRecvDongTaiList, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(bool, recvWhenLogin, RecvWhenLogin);
  INDEX("sId");

  enum Type : qint16 { kAnnounced = 1, kChanged = 2 };

  // From the highest id down.
  static QList<qint64> dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context) {
    return feed::ids(context.distinct<UnRecvDongTaiList>("sId", predicate, "sId:NO", fetchLimit));
  }
  static qint64 maxDongTaiId(ObjectContext& context) {
    return dongTaiIds({"type = %d", kAnnounced}, 1, context).value(0);
  }
};
