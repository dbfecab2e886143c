#pragma once

#include "service/sessions/server_time.h"
#include "service/sessions/session_server.h"
#include "store/records/sync/message_list_sync.h"
#include "store/records/sync/read_state_sync.h"

#include <map>

// Which conversation a message belongs to, as the person sees it who has it: by the kind of the message and
// the ids that conversations of this kind go by.
struct Conversation {
  quint32 kind = 0;
  quint32 personId = 0;
  quint32 createrId = 0;
  quint32 chatId = 0;

  auto operator<=>(const Conversation&) const = default;
};

// What a message consists of on its way. The content is what its sender sent; a whole record (with header, id
// and time in it) where the client expects that.
struct Post {
  quint16 cmd = 0;
  QByteArray content;
  bool isWhole = false;
  quint64 sendSid = 0;
  quint64 recvSid = 0;
  quint32 time = 0;
  quint32 senderId = 0;  // who has read it already; nobody for what the system tells
};

// Brings messages to people: at once to the sessions that they have, and keeps them all, so that each client
// can ask for those that it has missed.
class PostOffice {
 public:
  explicit PostOffice(SessionServer& server) : server_(server) {}

  // Ids rise, also over a restart, since clients ask for those above the last one that they saw.
  quint64 nextId();
  // What happened before the service started has the same ids after every start: a client that has kept its
  // data knows it already.
  void writeHistory(const std::function<void()>& write);

  // `origin` is the session that the message came from and needn't hear of it.
  void deliver(quint32 personId, const Conversation& conversation, const Post& post,
               const ClientSession* origin = nullptr);
  // A friend request, an invitation and what else asks for an answer. Its record has the id in the first
  // fields.
  void notify(quint32 personId, quint32 kind, const Parser& notice);

  // Somebody who is no client, but reads messages all the same.
  std::function<void(quint32 personId, const Conversation&, const Post&)> onDelivery;

  // The ids above the given one, whether acknowledged or not.
  MessageListSync list(quint32 personId, quint64 aboveSid) const;
  // Sends them one by one, then the sign that these were all.
  void fetch(ClientSession& session, const QList<quint64>& recvSids) const;

  void markRead(quint32 personId, const ReadStateSet& states);
  ReadStateSync readStates(quint32 personId, quint32 since) const;

 private:
  struct Letter {
    Conversation conversation;
    Post post;
    bool isRead = false;
  };
  struct ReadState {
    quint64 recvSid = 0;
    quint32 time = 0;
  };
  struct Mailbox {
    std::map<quint64, Letter> letters;  // by the id that the receiver knows them by
    // Where reading has got to, by conversation. Messages that are conversations of their own have their id
    // there.
    std::map<std::pair<Conversation, quint64>, ReadState> readStates;
  };

  SessionServer& server_;
  std::map<quint32, Mailbox> mailboxes_;
  ServerTime readTime_;
  quint64 lastId_ = 0;
  bool isHistory_ = false;
};
