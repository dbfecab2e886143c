#pragma once

#include "platform/objects/stored_object.h"

#include <memory>

class DisplayContentInfo;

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
  ATTRIBUTE(qint16, state, State);                     // -1 being sent, 1 being deleted
  INDEX("sId");
  INDEX("authorId");
  INDEX("updateTime");

  // The text as it is shown. Made by the feed on first use.
  std::shared_ptr<const DisplayContentInfo> displayContentInfo;
};
