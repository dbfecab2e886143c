#pragma once

#include "platform/objects/stored_object.h"

class BaseChat;
class ContactInfo;
class CustomGroup;
class Department;
class Domain;
class PublicGroupChat;

// One person of any organisation, the user included.
class Person : public StoredObject {
  ENTITY(Person, StoredObject);
  ATTRIBUTE(qint64, personId, PersonId);  // -1: no person, keeps the time of a deletion
  ATTRIBUTE(QString, account, Account);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, indexTitle, IndexTitle);  // the letter that lists show it under
  ATTRIBUTE(QString, domainName, DomainName);
  ATTRIBUTE(QString, remark, Remark);
  ATTRIBUTE(QString, headPic, HeadPic);  // "10000": a picture of its own
  ATTRIBUTE(QString, dongTaiBackImg, DongTaiBackImg);
  ATTRIBUTE(QString, bindMail, BindMail);
  ATTRIBUTE(QString, bindPhone, BindPhone);
  ATTRIBUTE(QString, bindNickName, BindNickName);
  ATTRIBUTE(double, sAvatarTime, SAvatarTime);  // of the picture announced and of the one kept
  ATTRIBUTE(double, lAvatarTime, LAvatarTime);
  ATTRIBUTE(double, myGroupTime, MyGroupTime);
  ATTRIBUTE(double, updateTime, UpdateTime);
  ATTRIBUTE(bool, isFriend, IsFriend);
  ATTRIBUTE(qint16, personState, PersonState);
  ATTRIBUTE(qint16, state, State);  // 0 offline, 1 away, 2 on the phone, 3 online
  TO_ONE(ContactInfo, contactInfo, ContactInfo, "person", objects::kCascade);
  TO_ONE(Department, department, Department, "persons");
  TO_ONE(Domain, domain, Domain, "persons");  // only without a department
  TO_MANY(CustomGroup, customGroups, CustomGroups, "members");
  TO_MANY(BaseChat, joinChats, JoinChats, "partners");
  TO_MANY(PublicGroupChat, createdPChats, CreatedPChats, "creater");
  TO_MANY(PublicGroupChat, manageChats, ManageChats, "admins");
  INDEX("personId");
  INDEX("domainName");
  INDEX("indexTitle,name");

  // For pickers.
  bool isSelectAble = true;
  bool isSelect = false;
};
