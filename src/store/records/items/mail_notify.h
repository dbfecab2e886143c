#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/items/mail_notify_content.h"

// A mail has come.
class MailNotify : public BaseHandle<MailNotify> {
 public:
  Messagex mMessage;
  quint32 mDataLen = 0;
  MailNotifyContent mailNotifyContent;

  void fields(auto& f) { f(mMessage, mDataLen, mailNotifyContent); }
};

inline const ReceivedMail<MailNotify> receivedMailNotify{8};
