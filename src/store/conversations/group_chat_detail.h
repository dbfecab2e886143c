#pragma once

#include "store/conversations/group_chat.h"

// A message of a GroupChat.
class GroupChatDetail : public BaseChat {
  ENTITY(GroupChatDetail, BaseChat);
  ATTRIBUTE(qint64, leaverId, LeaverId);     // of the line that tells who has left
  ATTRIBUTE(QString, joinerIds, JoinerIds);  // of the line that tells who has joined: "3,5"
  TO_ONE(GroupChat, groupChat, GroupChat);
  INDEX("groupChat,logTime");

  BaseChat* conversation() const override { return groupChat(); }
};
