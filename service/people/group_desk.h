#pragma once

#include "service/messages/post_office.h"

#include <optional>

struct GroupInfoVo;

// Keeps the public groups: who is in them, who may come in.
class GroupDesk {
 public:
  GroupDesk(SessionServer& server, PostOffice& post);

  // Without an id it gets a new one.
  quint32 create(const QString& name, const QString& synopsis, quint32 createrId,
                 const QList<quint32>& members, quint32 id = 0);
  // Who wants to join: 0 may, 1 has to ask, 2 may not.
  void setValidateType(quint32 groupId, quint16 validateType);
  // 1 owner, 2 administrator, 3 member; the members hear of it.
  void setLevel(quint32 groupId, quint32 personId, quint16 level);
  QList<quint32> members(quint32 groupId) const;
  bool isMember(quint32 groupId, quint32 personId) const { return members(groupId).contains(personId); }

  // Whether somebody without a client joins at once when invited; the others answer for themselves.
  std::function<bool(quint32 personId)> accepts;
  // How a person is called.
  std::function<QString(quint32 personId)> nameOf;

  // While it isn't 0, every change of a group and every request to join is refused with this state.
  quint16 refusal = 0;

 private:
  static constexpr quint16 kDone = 0, kNoRight = 1, kNoGroup = 3, kFull = 4;  // states of the answers
  static constexpr size_t kMostMembers = 1000;

  struct Group {
    QString name;
    QString synopsis;
    quint16 validateType = 1;
    quint32 createrId = 0;
    std::set<quint32> admins;
    std::set<quint32> members;
    quint32 time = 0;

    bool isManagedBy(quint32 personId) const { return personId == createrId || admins.contains(personId); }
  };
  // Somebody wants to join, or was invited together with others.
  struct Entry {
    quint32 id = 0;
    quint32 groupId = 0;
    quint32 personId = 0;
    quint32 inviterId = 0;  // 0: asked himself
    std::optional<bool> isAccepted = {};
  };

  void answerLists();
  void answerChanges();
  void answerMembers();
  void answerRequests();

  // The group when the person may change it, else null.
  Group* managedGroup(const Request& from, quint32 groupId);
  // The person's other devices hear of the group what they would hear at their next login.
  void tellOtherDevices(const Request& from, quint32 groupId, quint32 time) const;
  void acknowledge(const Request& from, quint16 cmd, quint32 transid, quint32 groupId, const Group* group);
  // The group as that person may see it; `time` is when somebody left who has no part in it any more.
  GroupInfoVo describe(quint32 id, quint32 personId, quint32 time = 0) const;
  void join(quint32 groupId, quint32 personId);
  void decide(const Entry& entry, quint32 byPersonId, bool isAccepted);

  SessionServer& server_;
  PostOffice& post_;
  std::map<quint32, Group> groups_;
  QList<Entry> entries_;
  ServerTime changes_;
};
