#pragma once

#include "store/conversations/base_chat.h"

// A conversation of several persons that has no name.
class GroupChat : public BaseChat {
  ENTITY(GroupChat, BaseChat);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(bool, exit, Exit);                     // the user has left
  ATTRIBUTE(QString, inputContent, InputContent);  // not sent yet
  TO_ONE(Person, creater, Creater);
  INDEX("chatId");

  bool isClosed() const override { return exit(); }
};
