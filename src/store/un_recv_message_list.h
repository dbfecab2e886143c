#pragma once

#include "platform/objects/stored_object.h"

// A message that the server has announced and that was not fetched.
class UnRecvMessageList : public StoredObject {
  ENTITY(UnRecvMessageList, StoredObject);
  ATTRIBUTE(qint32, type, Type);  // as the server numbers them
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(qint64, personId, PersonId);  // partner, or creator of the chat; 0 in public groups
  ATTRIBUTE(quint64, sendSid, SendSid);
  ATTRIBUTE(quint64, recvSid, RecvSid);
  ATTRIBUTE(bool, read, Read);
  ATTRIBUTE(bool, recvWhenLogin, RecvWhenLogin);
  INDEX("recvSid");
  INDEX("type,read");
};
