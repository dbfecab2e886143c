#pragma once

#include "platform/base/notification_center.h"
#include "platform/objects/predicate.h"
#include "store/receiving/asked_messages.h"

#include <functional>
#include <optional>

class BaseChat;

// Fetches what the server has only announced, for a screen that can't do without it: the newest first, and
// not all at once, so that what is written meanwhile comes soon. Main thread.
class AnnouncedMessages {
 public:
  // Which of the announced ones are wanted at present; null for none.
  using Wanted = std::function<std::optional<Predicate>()>;
  // Some have been stored.
  using DidCome = std::function<void()>;

  AnnouncedMessages(Wanted wanted, DidCome didCome);

  // Goes on by itself until all have come.
  void fetch();

  // Those of a conversation. Null for a group that the user is out of: it takes nothing now, and can still be
  // given them once he is back.
  static std::optional<Predicate> ofConversation(const BaseChat& chat);

 private:
  void didSynchronise();

  const Wanted wanted_;
  const DidCome didCome_;
  AskedMessages asked_;
  bool isUnderWay_ = false;
  Observation synced_;
};
