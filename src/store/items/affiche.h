#pragma once

#include "store/conversations/base_chat.h"

// One announcement.
class Affiche : public BaseChat {
  ENTITY(Affiche, BaseChat);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, htmlContent, HtmlContent);
  ATTRIBUTE(bool, isReceipted, IsReceipted);

  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
  void updateHtmlContent(const QString& html);
};
