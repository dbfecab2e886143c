#pragma once

#include "store/conversations/base_chat.h"

// One system message.
class SysChat : public BaseChat {
  ENTITY(SysChat, BaseChat);
  ATTRIBUTE(QString, subject, Subject);
  ATTRIBUTE(QString, htmlContent, HtmlContent);

  void clearUnReadNumAndSaveIfNeed() override { clearItem(); }
};
