#pragma once

#include "platform/base/notification_center.h"
#include "platform/objects/predicate.h"
#include "store/receiving/asked_messages.h"
#include "store/receiving/portion_size.h"

#include <functional>
#include <limits>
#include <QList>

// Fetches what the server has only announced, for a screen that can't do without it: the newest first, and
// not all at once, so that what is written meanwhile comes soon. Main thread.
class AnnouncedMessages {
 public:
  // Which of the announced ones are wanted at present: those of an earlier predicate come first.
  using Wanted = std::function<QList<Predicate>()>;
  // Some have been stored, or the server had none of those it was asked for. Empty when no screen waits for
  // them.
  using DidCome = std::function<void()>;

  AnnouncedMessages(Wanted wanted, DidCome didCome, int mostInSession = std::numeric_limits<int>::max());

  // Goes on by itself until all have come. Begins by itself after a synchronisation.
  void fetch();
  bool isFetching() const { return !underWay_.isEmpty(); }

 private:
  void didSynchronise(quint64 recvSid);

  const Wanted wanted_;
  const DidCome didCome_;
  const int mostInSession_;
  int left_ = mostInSession_;
  PortionSize atOnce_;
  AskedMessages asked_;
  QList<quint64> underWay_;
  Observation synced_, syncing_;
};
