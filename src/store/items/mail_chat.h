#pragma once

#include "store/conversations/base_chat.h"
#include "store/conversations/recent_chat.h"

// The conversation that tells of new mail.
class MailChat : public BaseChat {
  ENTITY(MailChat, BaseChat);
  ATTRIBUTE(QString, mailSid, MailSid);
  ATTRIBUTE(QString, mailbox, Mailbox);
  ATTRIBUTE(QString, senderName, SenderName);
  ATTRIBUTE(QString, title, Title);

  RecentChatType kind() const override { return kRecentMail; }
};
