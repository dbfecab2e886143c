#pragma once

#include "platform/objects/stored_object.h"

// A post that the server has announced and that was not fetched.
class UnRecvDongTaiList : public StoredObject {
  ENTITY(UnRecvDongTaiList, StoredObject);
  ATTRIBUTE(qint64, sId, SId);
  ATTRIBUTE(qint64, authorId, AuthorId);
  ATTRIBUTE(objects::Time, updateTime, UpdateTime);
  ATTRIBUTE(qint16, type, Type);  // 1 new, 2 changed
  ATTRIBUTE(bool, recvWhenLogin, RecvWhenLogin);
  INDEX("sId");
};
