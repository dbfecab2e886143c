#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// One notice of the office system.
class OAMsg : public BaseChat {
  ENTITY(OAMsg, BaseChat);
  ATTRIBUTE(QString, sysName, SysName);
  ATTRIBUTE(QString, name, Name);
  ATTRIBUTE(QString, subject, Subject);

  RecentChatType kind() const override { return kRecentOaMsg; }
  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
};
