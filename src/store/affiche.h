#pragma once

#include "store/base_chat.h"

// One announcement.
class Affiche : public BaseChat {
  ENTITY(Affiche, BaseChat);
  ATTRIBUTE(QString, title, Title);
  ATTRIBUTE(QString, htmlContent, HtmlContent);
  ATTRIBUTE(bool, isReceipted, IsReceipted);
};
