#pragma once

#include "store/conversations/base_chat.h"

// The conversation with one person.
class SingleChat : public BaseChat {
  ENTITY(SingleChat, BaseChat);
  ATTRIBUTE(QString, inputContent, InputContent);  // not sent yet

  // The partner has to belong to the save.
  static SingleChat* findOrCreateSingleChatWithPartner(Person* partner, SaveContext& save);
};
