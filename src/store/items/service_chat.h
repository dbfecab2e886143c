#pragma once

#include "store/conversations/base_chat.h"

class ServiceMsg;

// The conversation of articles that the team sends.
class ServiceChat : public BaseChat {
  ENTITY(ServiceChat, BaseChat);
  TO_MANY(ServiceMsg, messages, Messages, "chat");
};
