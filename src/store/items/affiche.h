#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// One announcement.
class Affiche : public BaseChat {
  ENTITY(Affiche, BaseChat);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, htmlContent, HtmlContent);
  ATTRIBUTE(bool, isReceipted, IsReceipted);

  RecentChatType kind() const override { return kRecentAffiche; }
  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
  void updateHtmlContent(const QString& html);
};
