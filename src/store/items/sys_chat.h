#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// One system message.
class SysChat : public BaseChat {
  ENTITY(SysChat, BaseChat);
  ATTRIBUTE(QString, subject, Subject);
  ATTRIBUTE(QString, htmlContent, HtmlContent);

  RecentChatType kind() const override { return kRecentSysChat; }
  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
};
