#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// A conversation of several persons that has no name.
class GroupChat : public BaseChat {
  ENTITY(GroupChat, BaseChat);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(bool, exit, Exit);  // the user has left
  // When the user last left or came back, by the server's clock; 0 where an older store doesn't know.
  ATTRIBUTE(double, membershipTime, MembershipTime);
  ATTRIBUTE(QString, inputContent, InputContent);  // not sent yet
  TO_ONE(Person, creater, Creater);
  INDEX("chatId");

  RecentChatType kind() const override { return kRecentGroupChat; }
  BaseChat* createMessage(SaveContext& save) override;
  Addressee addressee() const override;
  bool isClosed() const override { return exit(); }
  void setMembership(bool isMember, double time) {
    setExit(!isMember);
    setMembershipTime(time);
  }
};
