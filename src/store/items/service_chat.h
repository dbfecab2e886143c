#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

class ServiceMsg;

// The conversation of articles that the team sends.
class ServiceChat : public BaseChat {
  ENTITY(ServiceChat, BaseChat);
  TO_MANY(ServiceMsg, messages, Messages, "chat");

  RecentChatType kind() const override { return kRecentService; }
};
