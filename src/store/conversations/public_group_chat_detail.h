#pragma once

#include "store/conversations/base_chat.h"

class PublicGroupChat;

// A message of a PublicGroupChat.
class PublicGroupChatDetail : public BaseChat {
  ENTITY(PublicGroupChatDetail, BaseChat);
  TO_ONE(PublicGroupChat, chat, Chat);
  INDEX("chat,logTime");
};
