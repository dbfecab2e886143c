#pragma once

#include "directory/member_section.h"
#include "platform/objects/stored_object.h"

// A grouping of friends.
class MyGroup : public StoredObject, public MemberSection {
  ENTITY(MyGroup, StoredObject);
  ATTRIBUTE(qint64, sId, SId);  // 0: where friends are who stand in no other
  ATTRIBUTE(qint64, orderId, OrderId);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(double, clientTime, ClientTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  TO_MANY(Person, members, Members);
  INDEX("sId");

  // All of them. Nobody is online without a network.
  qint64 numOfAllPerson() const { return members().size(); }
  qint64 numOfAllOnLinePerson() const { return numOfOnline(members()); }

  void didChangeMembers(std::string_view key, const QList<StoredObject*>& removed) override;

 protected:
  QList<Person*> sortMembers() const override;
};
