#pragma once

#include "platform/objects/stored_object.h"
#include "platform/views/tree/image.h"

#include <functional>
#include <memory>

class BaseChat;
class ContactInfo;
class CustomGroup;
class Department;
class DirectoryNode;
class Domain;
class ImageView;
class MyGroup;
class PublicGroupChat;
class SaveContext;

// One person of any organisation, the user included.
class Person : public StoredObject {
  ENTITY(Person, StoredObject);
  ATTRIBUTE(qint64, personId, PersonId);  // -1: no person, keeps the time of a deletion
  ATTRIBUTE(QString, account, Account);
  OWN_ATTRIBUTE(QString, name, Name);          // sets indexTitle, too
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
  EFFECTIVE_ATTRIBUTE(qint16, personState,
                      PersonState);  // bits of DirectoryState; a barred department bars its persons
  // 0 offline, 1 away, 2 on the phone, 3 online. Only the user's can be set.
  OWN_ATTRIBUTE(qint16, state, State);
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
  // Tells the department or organisation, whose own marks follow.
  void setIsSelected(bool isSelected);

  // The person with that id. Whom the directory hasn't told of yet gets a row that is marked deleted and
  // called by the id, until the directory brings the person.
  static Person* findOrCreateByPersonId(qint64 personId, SaveContext& save);
  // Those known already come first. The server is asked for the cards of the others: whoever is only a number
  // is listed and counted nowhere.
  static QList<Person*> findOrCreateWithIds(const QList<quint32>& personIds, SaveContext& save);
  // Such a row, without looking for an existing one.
  static Person* createDefaultPersonWithId(qint64 personId, SaveContext& save);
  // The same, and asks the server for the person's card.
  static Person* defaultPersonWithId(qint64 personId, SaveContext& save);

  // Presence is known of the user only; everybody else counts as online.
  bool isOnline() const { return state() != 0; }
  // The badge for "away" and "on the phone"; null for everything else.
  std::shared_ptr<ImageView> statusImageView() const;

  // Whether this is the account that has signed in, told by its name.
  bool isCurrentPerson() const;
  bool isFriendForOrgMode() const;
  // A friend whom the user wouldn't see without that.
  bool isManualFriend() const;
  bool isInnerContacts() const { return true; }

  static QString defaultAvatarName() { return "header/0.png"; }
  // Never null. A newer picture at the server is fetched meanwhile, for the next time.
  Image originalAvatar() const;
  Image avatar() const { return originalAvatar(); }
  // The cover of the person's feed, as wide as the screen at most.
  Image dongTaiHeaderImg() const;
  // Fetches the picture of a person of that organisation. Given by whoever speaks with the avatar server; any
  // thread may call.
  static inline std::function<void(const QString& domainName, qint64 personId)> fetchAvatar;

  // "Head office -> Sales -> East", for others behind the name of their organisation.
  QString departmentString() const;
  QString lastDeptString() const;

  // 1 owner, 2 administrator, 3 member.
  qint64 publicGroupStateInGroupChat(const PublicGroupChat* chat) const;
  QString groupLevelStringInGroupChat(const PublicGroupChat* chat) const;
  QList<MyGroup*> getMyGroups() const;
  QList<PublicGroupChat*> pubilcGroups() const;

  // By name, Chinese ones by their pinyin initials; equal ones keep their order.
  static QList<Person*> sortPersonArrayNoSelfFirst(const QList<Person*>& persons);
  // The user first.
  static QList<Person*> sortPersonArray(const QList<Person*>& persons);
  // Owner, administrators, members, each by name.
  static QList<Person*> sortPersonArray(const QList<Person*>& persons, const PublicGroupChat* chat);
  // Those who are there, then by where the name or else the account has the text.
  static QList<Person*> sortPersonArray(const QList<Person*>& persons, const QString& searchText);
  // 0 without a network.
  static qint64 numOfAllOnLinePerson(const QList<Person*>& persons);
  // Told by the id.
  static bool isPersonInArray(const Person* person, const QList<Person*>& persons);
  static QString getComponentsOfArray(const QList<Person*>& persons, std::string_view key,
                                      const QString& separator);

  void didChangeValueForKey(std::string_view key) override;

 private:
  DirectoryNode* holder() const;
  bool isUser() const;
};
