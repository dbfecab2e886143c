#pragma once

#include "directory/member_section.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// A group with name, creator and administrators, and its conversation.
class PublicGroupChat : public BaseChat, public MemberSection {
  ENTITY(PublicGroupChat, BaseChat);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(qint16, chatState, ChatState);
  ATTRIBUTE(qint16, orderId, OrderId);
  ATTRIBUTE(qint16, validateType, ValidateType);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, synopsis, Synopsis);
  ATTRIBUTE(QString, inputContent, InputContent);  // not sent yet
  ATTRIBUTE(double, updateTime, UpdateTime);       // as the server gave it
  ATTRIBUTE(bool, isEverDownload, IsEverDownload);
  TO_ONE(Person, creater, Creater, "createdPChats");
  TO_MANY(Person, admins, Admins, "manageChats");

  // Values of chatState. Who has left by himself stays a member here, but is no longer among the partners.
  enum Membership : qint16 { kMember = 1, kDissolved = 2, kRemoved = 3 };

  // Members, those marked deleted included. Nobody is online without a network.
  qint64 numOfAllPerson() const { return partners().size(); }
  qint64 numOfAllOnLinePerson() const { return numOfOnline(partners()); }

  RecentChatType kind() const override { return kRecentPublicGroupChat; }
  BaseChat* createMessage(SaveContext& save) override;
  Addressee addressee() const override;
  bool isClosed() const override;
  void didChangeValueForKey(std::string_view key) override;
  void didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) override;

 protected:
  // By what they are in the group, then by name.
  QList<Person*> sortMembers() const override;
};
