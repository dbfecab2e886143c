#pragma once

#include "store/receiving/portion_size.h"

#include <atomic>
#include <memory>
#include <QSet>

class BaseChat;
class Predicate;

// Fetches what the server's list has marked for that (`recvWhenLogin`), also what a synchronisation before
// has left: in portions, the oldest first, so that what is written meanwhile comes between two of them. On
// the session's service queue.
class MissedMessages {
 public:
  // For as long as the answer is kept, those of this conversation come before all others. Any thread.
  static std::shared_ptr<const Predicate> beginWith(const BaseChat& chat);

  // A list has been stored. Answers whether anything is missing.
  bool fetch();
  void didGet(quint64 recvSid);
  // One for which a screen waits, come since the server's last end; 0: none.
  quint64 other() const { return other_; }
  // The server has come to an end. Answers whether more of the missed ones are to come.
  bool goOn();
  // Nothing has come for long. What comes after all goes on from there. Any thread.
  void giveUp() { isGivenUp_ = true; }

 private:
  bool isUnderWay() const;
  QList<quint64> next(const Predicate& wanted) const;
  bool askForNext();

  PortionSize size_{40, 2000};  // on a quick line whole slices come at once
  QSet<quint64> asked_;         // in this portion
  quint64 lastAsked_ = 0;
  QSet<quint64> preferred_;  // those that were asked for out of their turn
  quint32 sessionId_ = 0;
  bool isListedAgain_ = false;  // meanwhile, perhaps since a save had failed
  bool hasBegun_ = false;       // some of the portion have come since the server's last end
  quint64 other_ = 0;
  std::atomic<bool> isGivenUp_ = false;
};
