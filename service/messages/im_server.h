#pragma once

#include "service/messages/chat_desk.h"
#include "service/people/directory_desk.h"
#include "service/people/friend_desk.h"
#include "service/people/group_desk.h"
#include "service/people/settings_desk.h"

// The server for messages and everything around them. Each desk answers the requests of its field.
class ImServer final : public SessionServer {
 public:
  ImServer(Organisation& organisation, const QByteArray& passwordDigest);

  PostOffice& post() { return post_; }
  ChatDesk& chat() { return chat_; }
  DirectoryDesk& directory() { return directory_; }
  SettingsDesk& settings() { return settings_; }
  FriendDesk& friends() { return friends_; }
  GroupDesk& groups() { return groups_; }

  // While set, the answer to every right login: 0 a changed password, 2 a deleted account, 4 welcome
  // but only to read ...
  std::optional<quint32> loginAnswer;

  // Whether the person has ever signed in here.
  bool hasClient(quint32 personId) const { return clients_.contains(personId); }

 private:
  std::optional<quint32> judge(const QByteArray& packet, Login& login) override;
  QByteArray loginResult(quint32 code, const QString& securityCode) const override;
  bool isWelcome(quint32 code) const override { return code == 1 || code == 4; }
  void signedIn(ClientSession& session) override;
  quint64 idFor(quint16 cmd) override;

  Organisation& organisation_;
  const QByteArray passwordDigest_;
  std::set<quint32> clients_;
  PostOffice post_{*this};
  GroupDesk groups_{*this, post_};
  ChatDesk chat_{*this, post_, groups_};
  DirectoryDesk directory_{*this, organisation_};
  FriendDesk friends_{*this, post_};
  SettingsDesk settings_{*this};
};
