#pragma once

#include "directory/member_section.h"
#include "platform/objects/stored_object.h"

class ChatBackground;

// A contact group of the user.
class CustomGroup : public StoredObject, public MemberSection {
  ENTITY(CustomGroup, StoredObject);
  ATTRIBUTE(qint64, sId, SId);  // 0: all friends
  ATTRIBUTE(qint64, orderId, OrderId);
  ATTRIBUTE(qint64, chatId, ChatId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(double, clientTime, ClientTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_MANY(Person, members, Members, "customGroups");
  TO_ONE(ChatBackground, chatBackground, ChatBackground, "customGroup");
  INDEX("sId");

  // Without those marked deleted. Nobody is online without a network.
  qint64 numOfAllPerson() const { return sortedPersons().size(); }
  qint64 numOfAllOnLinePerson() const { return numOfOnline(sortedPersons()); }

  void didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) override;
  void didTurnGone() override;

 protected:
  QList<Person*> sortMembers() const override;
};
