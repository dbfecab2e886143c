#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/items/mail_notify_content.h"

struct MailNotifys {
  quint32 type = 0;
  MailNotifyContent mailNotifyContent;

  void fields(auto& f) { f(type, mailNotifyContent); }
};

struct MailNotifyDetail {
  quint32 version = 0;
  quint32 count = 0;
  QList<MailNotifys> mailNotifys;

  void fields(auto& f) { f(version, count, counted(mailNotifys, count)); }
};

// The mail that has come while the user was away.
class MailPushMessage : public BaseVo<MailPushMessage> {
 public:
  quint32 count = 0;
  QList<MailNotifyDetail> mailNotifyDetails;

  void fields(auto& f) { f(count, counted(mailNotifyDetails, count)); }
};

inline const ReceivedMail<MailPushMessage> receivedMailPushMessage{20};
