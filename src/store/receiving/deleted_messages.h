#pragma once

#include "platform/objects/closed_store.h"

#include <QList>
#include <QSet>

class BaseChat;
struct ConversationMessages;
class SaveContext;
struct SentMessage;

// The server's next list names every message since the last list, also those that were pushed meanwhile, and
// what is not in the store is fetched. So whatever the user deletes before that leaves its ids behind, as a
// row of UnRecvMessageList of no kind; one of his own that has no id yet leaves what it said, and
// unconfirmed_messages knows its copy by that.
struct DeletedMessages {
  // Kinds of such rows.
  enum Kind {
    kNoKind = -1,
    kWithoutId = -2,        // its SentMessage, with the digest as send id
    kWithoutIdListed = -3,  // and the server has told since what it has
  };

  QSet<quint64> recvSids, sendSids;

  // Before they are deleted.
  static void remember(const QList<BaseChat*>& newestFirst, SaveContext& save);
  static void remember(const ConversationMessages& messages, SaveContext& save);
  // The request of one that has been deleted meanwhile has ended. The server has it under that id; or,
  // without an id, may have it or not.
  static void rememberSent(const SentMessage& message, quint64 sendSid, bool mayHaveArrived,
                           SaveContext& save);
  // One of the user's own, which the last list has named, and which isn't to be fetched any more.
  static void rememberReceived(quint64 recvSid, SaveContext& save);
  // What the server has only announced, and may just be sending.
  static void rememberAnnounced(const Predicate& announced, SaveContext& save);
  // The same in the closed store; those without an id are left out.
  static void remember(ClosedStore& store, const ClosedStore::Rows& messages);
  // In the closed store: what the server has announced, or some of it, is not to be fetched any more. What a
  // login is still bringing comes all the same, since nobody has seen it yet.
  static void dropAnnounced(ClosedStore& store, const Predicate& which = {});
  // Those with an id.
  static DeletedMessages all(SaveContext& save);
  // For a list that has come and names these send ids. What an earlier list has passed is told for the last
  // time; what is known by its send id alone, once something newer is named: the list may have been made
  // before.
  static DeletedMessages take(const QSet<quint64>& sendSids, SaveContext& save);
};
