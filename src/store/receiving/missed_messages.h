#pragma once

#include "platform/objects/predicate.h"
#include "store/receiving/portion_size.h"

#include <atomic>
#include <mutex>
#include <QSet>

// Fetches what the server's list has marked for that (`recvWhenLogin`), also what a synchronisation before
// has left: in portions, the oldest first, so that what is written meanwhile comes between two of them. On
// the session's service queue.
class MissedMessages {
 public:
  // A list has been stored. Answers whether anything is missing.
  bool fetch();
  void didGet(quint64 recvSid);
  // The last one that has come since the server's last end, while others are missing; otherwise 0.
  quint64 lastGot() const { return isUnderWay() ? lastGot_ : 0; }
  // The server has come to an end. Answers whether more of the missed ones are to come.
  bool goOn();
  // The user has opened this conversation: what he has missed there comes next, and first after the next
  // login. Any thread.
  void putFirst(const Predicate& ofConversation);
  // Nothing has come for long. What comes after all goes on from there. Any thread.
  void giveUp() { isGivenUp_ = true; }

 private:
  bool isUnderWay() const;
  bool askForNext();
  QList<quint64> missedInOpened();

  PortionSize size_{40, 2000};  // on a quick line whole slices come at once
  QSet<quint64> asked_;         // in this portion
  quint64 lastAsked_ = 0;
  quint32 sessionId_ = 0;
  bool isListedAgain_ = false;  // meanwhile, perhaps since a save had failed
  bool hasBegun_ = false;       // some of the portion have come since the server's last end
  bool hasOthers_ = false;      // and some for which a screen has asked
  quint64 lastGot_ = 0;         // of both
  bool isOfOpened_ = false;     // the portion: of a conversation that was put first
  std::mutex mutex_;            // guards the next two
  Predicate opened_;            // the conversation that was put first
  bool isOpenedNext_ = false;
  std::atomic<bool> isGivenUp_ = false;
};
