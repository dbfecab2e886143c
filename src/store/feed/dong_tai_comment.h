#pragma once

#include "platform/objects/stored_object.h"
#include "store/feed/feed_rows.h"
#include "store/feed/feed_text.h"

#include <memory>

// A comment on a post, or a like.
class DongTaiComment : public StoredObject {
  ENTITY(DongTaiComment, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, dongTaiSId, DongTaiSId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, atInfos, AtInfos);
  ATTRIBUTE(qint64, replyId, ReplyId);  // the person answered
  ATTRIBUTE(qint64, replyCommentId, ReplyCommentId);
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(qint16, state, State);  // a feed::State
  INDEX("sId");
  INDEX("dongTaiSId");

  enum Type : qint16 { kComment = 0, kLike = 1 };

  static quint32 createDongtaiCommentId();
  // Of their posts, from the highest id down.
  static QList<qint64> dongTaiIds(const Predicate& predicate, int fetchLimit, ObjectContext& context);
  // The comments, or the likes, that a post shows, and their order.
  static Predicate shownOf(qint64 dongTaiSId, Type type);
  static Sort orderOf(Type type);

  QString timeDesc() const { return feed::timeDesc(updateTime()); }
  void refreshDongTaiInContext(SaveContext& save) const;

  std::shared_ptr<const DisplayContentInfo> displayContentInfo() const { return text_.of(*this); }
  void didChangeValueForKey(std::string_view key) override { text_.didChange(key); }

 private:
  FeedText text_;
};
