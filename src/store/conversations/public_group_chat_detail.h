#pragma once

#include "store/conversations/public_group_chat.h"

// A message of a PublicGroupChat.
class PublicGroupChatDetail : public BaseChat {
  ENTITY(PublicGroupChatDetail, BaseChat);
  TO_ONE(PublicGroupChat, chat, Chat);
  INDEX("chat,logTime");

  BaseChat* conversation() const override { return chat(); }
};
