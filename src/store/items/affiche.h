#pragma once

#include "store/conversations/base_chat.h"

#include <functional>

// One announcement.
class Affiche : public BaseChat {
  ENTITY(Affiche, BaseChat);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, htmlContent, HtmlContent);
  ATTRIBUTE(bool, isReceipted, IsReceipted);

  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
  void updateHtmlContent(const QString& html);

  // Tells the app server that an announcement was read. Given by whoever speaks with that server.
  static inline std::function<void(Affiche&)> markAfficheReaded;

 protected:
  void reportRead() override;
};
