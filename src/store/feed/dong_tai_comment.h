#pragma once

#include "platform/objects/stored_object.h"

#include <memory>

class DisplayContentInfo;

// A comment on a post, or a like.
class DongTaiComment : public StoredObject {
  ENTITY(DongTaiComment, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, dongTaiSId, DongTaiSId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(qint16, type, Type);  // 0 comment, 1 like
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, atInfos, AtInfos);
  ATTRIBUTE(qint64, replyId, ReplyId);  // the person answered
  ATTRIBUTE(qint64, replyCommentId, ReplyCommentId);
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(qint16, state, State);  // -1 being sent, 1 being deleted
  INDEX("sId");
  INDEX("dongTaiSId");

  // The text as it is shown. Made by the feed on first use.
  std::shared_ptr<const DisplayContentInfo> displayContentInfo;
};
