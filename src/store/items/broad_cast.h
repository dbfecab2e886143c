#pragma once

#include "store/conversations/addressee.h"
#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// One broadcast.
class BroadCast : public BaseChat {
  ENTITY(BroadCast, BaseChat);
  ATTRIBUTE(QString, receiveName, ReceiveName);

  RecentChatType kind() const override { return kRecentBroadCast; }
  Addressee addressee() const override { return {destination::kBroadcast}; }
  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
};
