#pragma once

#include "platform/objects/stored_object.h"

class BaseChat;
class CustomGroup;

// The picture behind a conversation, behind those of a contact group, or behind all.
class ChatBackground : public StoredObject {
  ENTITY(ChatBackground, StoredObject);
  ATTRIBUTE(bool, official, Official);  // one of ours; path then names it
  ATTRIBUTE(bool, isForAll, IsForAll);
  ATTRIBUTE(QString, path, Path);
  TO_ONE(BaseChat, chat, Chat, "chatBackground");
  TO_ONE(CustomGroup, customGroup, CustomGroup, "chatBackground");
};
