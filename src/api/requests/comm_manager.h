#pragma once

#include "protocol/session/engine/send_list.h"

#include <QList>
#include <QString>

class BaseChat;
class FileTranslation;
class GroupChat;
class Person;
class QImage;
class PublicGroupChat;
class ReadStateSet;
class StoredObject;
class ValidationChatDetail;
struct ContactConf;
struct GroupingUpdateOne;

// Every request to the message server, made of what is stored. Any thread may call, inside a save too; stored
// objects are those of the caller's context, everything else is read as last committed.
//
// Exactly one of the blocks runs, on the main thread: success means that the server has the request. What it
// answers comes as a packet of its own. Where an operation gives a number, the answer carries it, and until
// then TransactionList keeps a copy of the request's record under it; 0 means that nothing was sent. To make
// something, to ask somebody and to answer a request are sent once: while an equal request waits for its
// answer, the number is that one's, and so are the blocks.
//
//   quint32 transid = CommManager::addFriend(personId, 0, text, {}, fail);
//   ...
//   auto asked = TransactionList::getInstance().getTransaction(result.transid);
//   if (auto* request = asked ? std::any_cast<AddFriendHandle>(&asked->data) : nullptr) ...
class CommManager {
 public:
  using Succ = SendList::SuccessBlock;
  using Fail = SendList::FailureBlock;

  // What has changed since the last time, asked for in the order in which the answers build on each other.
  // After a login or a reconnect also the state of the user's computer.
  static void requestForRefreshForLogin(bool isLogin);

  // Push and the user's computer

  static void openPush(bool isOpen);
  static void getPushset();
  // Whether the phone is alerted, and whether also while the user is at the computer.
  static void setPush(bool push, bool pcOnlineIsPush, quint32 transitionId);
  static void isLoginByPc();
  // Ends the session of the user's computer.
  static void loginoutByPc(quint32 sessionId, quint32 transitionId);

  // Messages

  // Sends a stored message or broadcast, and notes in the store how that went.
  static void sendBaseChat(BaseChat* message);
  // The same for a message with a place.
  static void sendLocationChat(BaseChat* message);
  // The acknowledgement is a MessageNoneSid.
  static void chatAddPartner(const QList<Person*>& persons, GroupChat* chat, Succ succ, Fail fail);
  static void chatExit(GroupChat* chat, Succ succ, Fail fail);
  // Tells the receivers of a file that it waits for them.
  static void uploadFileWithFileTranslaton(FileTranslation* file, const QList<quint32>& recverIds);
  // Tells the sender of a file that it has arrived.
  static void fileDownloadedFeedback(FileTranslation* file);
  // Which messages are newer than the newest one known.
  static void messageListSync();
  static void getMessage(const QList<quint64>& recvSids, Succ succ, Fail fail);
  // Tells the server, and so the user's other devices, up to which message each conversation or item has been
  // read. The row of call records stands for all of them. What never came from the server is left out.
  static void readStateSet(const QList<StoredObject*>& objects);
  // What it tells the server of them.
  static ReadStateSet readStatesOf(const QList<StoredObject*>& objects);
  static void readStateSync();
  // Mutes persons (0), public groups (1) or authors of the feed (4), or ends that (2, 3, 5).
  static quint32 setNoHint(quint32 type, const QList<quint32>& ids);
  static void selectNoHint();

  // The directory and the user's card

  static void organazationConfSelect(Succ succ, Fail fail);
  static void requestDomainInfo();
  static void requestDeleteContacts();
  static void refreshOrganization();
  static void refreshOtherOrganization();
  static void requestIsolationContacts();
  static void requestContactPriv();
  static void getContactInfoWithPersonId(qint64 personId);
  static void getContactInfoSingle(Person* person);
  // Sends the user's card with one value changed: a field of the person (property "" or "Person") or of the
  // card ("contactInfo"); "sex" is a number. The store keeps the old value until the caller changes it on
  // success.
  static void updateContactInfo(const QString& value, const QString& key, const QString& property, Succ succ,
                                Fail fail);
  // `type` is "png", "jpg" or "jpeg".
  static void updateAvatar(const QImage& picture, const QString& type, Succ succ, Fail fail);
  static void contactSearchWithMailBox(const QString& mailBox, const QString& name, Succ succ, Fail fail);
  static void contactSearchWithMailBox(const QString& mailBox, const QString& name, quint32 page, Succ succ,
                                       Fail fail);

  // Friends

  static void friendSelect();
  static quint32 addFriend(qint64 personId, quint32 toGrouping, const QString& remark, Succ succ, Fail fail);
  // Answers a friend request: 0 agrees and adds the other one back, 1 agrees, 2 refuses.
  static quint32 addFriendReply(ValidationChatDetail* item, quint16 state, const QString& remark,
                                quint32 toGrouping, Succ succ, Fail fail);
  static quint32 deleteFriend(qint64 personId, bool isDeleteSelf, Succ succ, Fail fail);
  // Lets a person write to the user for a while, or no longer.
  static quint32 tempFriend(qint64 personId, bool isAdd, Succ succ, Fail fail);

  // The user's settings and rights at the server

  static void contactConfSelect();
  // Whether these persons want to be asked before somebody adds them.
  static void contactConfSelectMultiple(const QList<quint32>& personIds, Succ succ, Fail fail);
  // The items come from DataUtil::createContactConf(); they are what TransactionList keeps.
  static quint32 setContactConfig(const QList<ContactConf>& items);
  static void privilegeSelect();

  // Groupings of friends

  static void groupingSelect();
  static quint32 groupingCreate(const QString& name, Succ succ, Fail fail);
  static quint32 groupingUpdate(const QList<GroupingUpdateOne>& groupings, Succ succ, Fail fail);
  static quint32 groupingDelete(const QList<quint32>& groupingIds, Succ succ, Fail fail);
  static quint32 grouping(quint32 groupingId, const QList<quint32>& setContact, Succ succ, Fail fail);

  // Contact groups. The one with id 0 exists on the phone only: the server never hears of it.

  static void refreshCustomGroups();
  static quint32 createCustomGroup(const QString& name, const QList<Person*>& persons);
  // `persons` are all members that the group has from now on.
  static quint32 updateCustomGroupInfo(quint32 groupId, const QList<Person*>& persons, quint32 chatId,
                                       Succ succ, Fail fail);
  // New members, or fewer, also end the group's tie to its conversation.
  static quint32 addToCustomGroup(quint32 groupId, const QList<Person*>& persons);
  static quint32 removeFromCustomGroup(quint32 groupId, const QList<Person*>& persons);
  // To the conversation that its button opens; 0 to none.
  static quint32 bindCustomGroup(quint32 groupId, quint32 chatId, Succ succ = {});
  static quint32 updateCustomGroupName(const QString& name, quint32 groupId);
  static quint32 deleteCustomGroup(quint32 groupId, quint32 clientTime);

  // Public groups

  static void syncPublicGroup();
  static void publicGroupSync(PublicGroupChat* group);
  static quint32 createPublicGroup(const QString& name);
  static quint32 updatePublicGroup(const QString& name, quint32 groupId, quint16 validateType,
                                   const QString& synopsis);
  // Its answer names the group, so nothing is kept.
  static quint32 deletePublicGroup(quint32 groupId);
  static quint32 addMemberToPublicGroup(quint32 groupId, const QList<Person*>& persons);
  // The user alone: leaves the group.
  static quint32 deleteMemberFromPublicGroup(quint32 groupId, const QList<Person*>& persons, Succ succ,
                                             Fail fail);
  // 1 owner, 2 administrator, 3 member.
  static void setLevelInPublicGroup(quint32 groupId, quint32 personId, quint16 level);
  static void groupAdminSelect();
  // Finds groups by a part of their name or by their id.
  static quint32 groupQuery(const QString& text, Succ succ, Fail fail);
  static quint32 groupJoinRequest(quint32 groupId, const QString& remark, Succ succ, Fail fail);
  static quint32 groupJoinReplyAgree(quint32 requestId, Succ succ, Fail fail);
  static quint32 groupJoinReplyRefuse(quint32 requestId, Succ succ, Fail fail);

  // Calls. `type` tells whether with picture.

  static void sendSingleMediaInvite(quint32 from, quint32 to, quint16 type, Succ succ, Fail fail);
  static void sendSingleMediaAnswer(quint32 from, quint32 to, qint16 actiontype, quint32 ip, quint16 port,
                                    quint16 type, quint32 mSidHigh, quint32 mSidLow);
};

// A message of the user's has arrived and has the server's time. The object is the message.
inline const QString kChatRecvServerTimeNotification = "kChatRecvServerTimeNotification";
