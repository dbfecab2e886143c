#pragma once

#include "platform/objects/stored_object.h"

// The picture above a person's feed.
class DongtaiCover : public StoredObject {
  ENTITY(DongtaiCover, StoredObject);
  ATTRIBUTE(qint64, personId, PersonId);
  ATTRIBUTE(qint64, fileId, FileId);
  ATTRIBUTE(QString, filePath, FilePath);
  ATTRIBUTE(qint16, state, State);            // 1 when the file is there
  ATTRIBUTE(double, updateTime, UpdateTime);  // as the server gave it
  INDEX("personId");
};
