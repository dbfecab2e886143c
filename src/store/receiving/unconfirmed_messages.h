#pragma once

#include "platform/objects/object_id.h"
#include "store/receiving/sent_message.h"

#include <QList>

class BaseChat;
class MessageNoneSid;
class SaveContext;
class UnRecvMessageList;
struct MessageChat;

// Messages of the user's own, of any kind, for which the server's id isn't known: on their way, left over
// from a run that ended first, or failed although they had left. The server may have them or not; the next
// synchronisation tells. Each copy that comes with it is known again by what was sent, and when all have come
// the server has none of the others: they have failed, and the user can send them again. Until then a
// left-over one stays "sending"; while the user is offline nothing can tell, and the texts among them count
// as failed as well. Any thread.
namespace unconfirmed_messages {

// The store has just been opened: nobody waits any more for the acknowledgements of what is "sending" in it.
void storeDidOpen();
// The user has come online, or is so no longer.
void presenceDidChange();

bool isOne(const BaseChat& message);
// Whether one that the user has just written is still to be acknowledged. Main thread.
bool areOnTheirWay();

// Those from before that time (since 2001) are about to be deleted in the closed store.
void willDelete(double before, SaveContext& save);

// How the request of a message has ended, in the order in which that happened. The message may have been
// deleted meanwhile; its copy then stays away. The result is the id of another message, which says the same
// and was taken for this one: it is to be fetched again. Else 0.
quint64 didArrive(const ObjectId& id, const SentMessage& sent, const MessageNoneSid& acknowledgement,
                  SaveContext& save);
quint64 didFail(const ObjectId& id, const SentMessage& sent, bool mayHaveArrived, SaveContext& save);

// Those that there are at the beginning of a save in which copies come.
class Search {
 public:
  explicit Search(SaveContext& save);

  // Whether one of them belongs to this conversation, so that the user's own messages there have to be
  // fetched.
  bool areIn(const MessageChat& chat) const;
  // Whether this record, which the server had announced under these ids, is the copy of one of them. That one
  // is delivered now.
  bool confirm(const StoredRecord& record, quint64 sendSid, quint64 recvSid);
  // The same for what wasn't announced. Most of that is new, from another device; but what left here just
  // before the connection broke may reach the server only after its list, and comes back like that.
  bool confirmLate(const CopyOfSentMessage& copy);

 private:
  struct Entry {
    SentMessage sent;
    BaseChat* message = nullptr;
    UnRecvMessageList* deleted = nullptr;  // in place of the message
  };

  void settleBy(const CopyOfSentMessage& copy, BaseChat& message, quint64 sendSid, quint64 recvSid);

  SaveContext& save_;
  QList<Entry> entries_;  // the oldest first, the deleted ones last
};

// The server has told what it has for the user: giveUp() will judge by that.
void didGetList(SaveContext& save);
// All that was asked for has come.
void giveUp(SaveContext& save);

}  // namespace unconfirmed_messages
