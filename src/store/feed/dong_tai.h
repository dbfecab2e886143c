#pragma once

#include "platform/objects/stored_object.h"
#include "store/feed/feed_rows.h"
#include "store/feed/feed_text.h"

#include <memory>

// A post. Until the server has given an id, it has one from 0x80000000 to 0xFFFFFFFF.
class DongTai : public StoredObject {
  ENTITY(DongTai, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(qint64, sourceId, SourceId);  // the post quoted
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, atInfos, AtInfos);
  ATTRIBUTE(QString, position, Position);  // "longitude,latitude"
  ATTRIBUTE(QString, positionInfo, PositionInfo);
  ATTRIBUTE(qint16, recvType, RecvType);         // 0 all, 1 only the departments
  ATTRIBUTE(QString, recvDeptIds, RecvDeptIds);  // joined by ","
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(objects::Time, commentTime, CommentTime);  // of the newest answer
  ATTRIBUTE(qint16, state, State);                     // a feed::State
  INDEX("sId");
  INDEX("authorId");
  INDEX("sourceId");
  INDEX("state,sId");

  static quint32 createDongtaiId();
  // The highest id that the server has confirmed; 0 without posts.
  static qint64 maxDongTaiId(ObjectContext& context);
  // Posts being sent first, then from the highest id down. A limit below 1 means none.
  static QList<qint64> dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context);
  // The same condition, for the posts that the user may see. Main thread.
  static Predicate filterPredicate(const Predicate& predicate);
  static DongTai* confirmed(qint64 sId, ObjectContext& context);

  QString timeDesc() const { return feed::timeDesc(updateTime()); }
  double lastUpdateTime() const { return std::max(updateTime(), commentTime()); }
  QString commentCountStr() const;
  QString likeCountStr() const;
  bool isMyLike() const;
  // Something that is shown with the post has changed: whoever watches the post hears of it. In a save.
  void refresh() { setCommentTime(commentTime() + 0.0001); }

  std::shared_ptr<const DisplayContentInfo> displayContentInfo() const { return text_.of(*this); }
  void didChangeValueForKey(std::string_view key) override { text_.didChange(key); }

 private:
  FeedText text_;
};
