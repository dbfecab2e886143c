#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// The conversation with one person.
class SingleChat : public BaseChat {
  ENTITY(SingleChat, BaseChat);
  ATTRIBUTE(QString, inputContent, InputContent);  // not sent yet

  RecentChatType kind() const override { return kRecentSingleChat; }
  BaseChat* createMessage(SaveContext& save) override;
  Addressee addressee() const override;

  // The partner has to belong to the save.
  static SingleChat* findOrCreateSingleChatWithPartner(Person* partner, SaveContext& save);
};
