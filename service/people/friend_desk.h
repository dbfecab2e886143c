#pragma once

#include "service/messages/post_office.h"

// Keeps whom people call their friends, and the groups that they sort their contacts into.
class FriendDesk {
 public:
  FriendDesk(SessionServer& server, PostOffice& post);

  // Whether somebody without a client accepts a request at once; the others answer for themselves.
  std::function<bool(quint32 personId)> accepts;
  // The person's Organisation::Person::friendCheck; 0 for somebody who doesn't exist.
  std::function<quint32(quint32 personId)> friendCheckOf;
  // While set, the state with which friend requests, their answers and deletions end, without any effect.
  std::optional<quint16> friendResult;

  // The one calls the other a friend from now on, or no longer.
  void befriend(quint32 personId, quint32 friendId, bool isFriend = true);
  bool isFriend(quint32 personId, quint32 friendId) { return contacts_[personId].friends[friendId].isFriend; }
  // Puts a request before the person; one that `waits` wants an answer, any other only tells of itself.
  void tellOfRequest(quint32 personId, quint32 askerId, const QString& remark, bool waits = true,
                     quint32 groupingId = 0);

  // Gives the person a contact group, with that id.
  void addContactGroup(quint32 personId, quint32 id, const QString& name, const QList<quint32>& members);
  // The members of the person's contact groups, by the groups' names.
  std::map<QString, std::set<quint32>> contactGroupsOf(quint32 personId);
  // While it isn't 0, every change of a contact group or a grouping is refused with this state.
  quint16 refusal = 0;

 private:
  struct Friend {
    bool isFriend = false;
    quint32 groupingId = 0;
    quint32 time = 0;
  };
  struct Grouping {
    QString name;
    quint32 orderId = 0;
    bool isDeleted = false;
    quint32 time = 0;
  };
  struct ContactGroup {
    quint32 clientTime = 0;
    QString name;
    QString members;
    quint32 orderId = 0;
    quint32 chatId = 0;
    bool isDeleted = false;
    quint32 time = 0;
  };
  struct Contacts {
    std::map<quint32, Friend> friends;
    std::map<quint32, Grouping> groupings;
    std::map<quint32, ContactGroup> groups;
  };

  void answerFriends();
  void answerGroupings();
  void answerContactGroups();

  Contacts& contactsOf(const Request& from) { return contacts_[from.personId()]; }
  // Tells the person's other devices, and gives the time.
  quint32 changed(const Request& from, quint16 list);

  SessionServer& server_;
  PostOffice& post_;
  std::map<quint32, Contacts> contacts_;
  ServerTime changes_;
};
