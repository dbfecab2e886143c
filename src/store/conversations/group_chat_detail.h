#pragma once

#include "store/conversations/base_chat.h"

class GroupChat;

// A message of a GroupChat.
class GroupChatDetail : public BaseChat {
  ENTITY(GroupChatDetail, BaseChat);
  ATTRIBUTE(qint64, leaverId, LeaverId);  // of the line that tells who has left
  TO_ONE(GroupChat, groupChat, GroupChat);
  INDEX("groupChat,logTime");
};
