#pragma once

#include "store/conversations/base_chat.h"

// One broadcast.
class BroadCast : public BaseChat {
  ENTITY(BroadCast, BaseChat);
  ATTRIBUTE(QString, receiveName, ReceiveName);

  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
};
