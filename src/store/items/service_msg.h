#pragma once

#include "platform/objects/stored_object.h"

class ServiceChat;

// An article that the team sent.
class ServiceMsg : public StoredObject {
  ENTITY(ServiceMsg, StoredObject);
  ATTRIBUTE(qint64, sid, Sid);
  ATTRIBUTE(qint64, senderid, Senderid);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, content, Content);
  ATTRIBUTE(objects::Time1970, logtime, Logtime);
  TO_ONE(ServiceChat, chat, Chat, "messages");
};
