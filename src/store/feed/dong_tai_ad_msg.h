#pragma once

#include "platform/objects/stored_object.h"

// An advertisement in the feed.
class DongTaiAdMsg : public StoredObject {
  ENTITY(DongTaiAdMsg, StoredObject);
  ATTRIBUTE(qint64, sid, Sid);
  ATTRIBUTE(qint16, type, Type);
  ATTRIBUTE(qint16, priority, Priority);
  ATTRIBUTE(qint16, state, State);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, avatarUrl, AvatarUrl);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(QString, detailUrl, DetailUrl);
  ATTRIBUTE(QString, attachments, Attachments);  // addresses, each with "|" behind it
  ATTRIBUTE(objects::Time, logTime, LogTime);

  QStringList getAttachmentList() const { return attachments().split('|', Qt::SkipEmptyParts); }
};
