#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/context_names.h"

// Opens a connection with the attachment server. A MessageAck answers it: 0 logged in, 1 refused.
class MessageAttachLogin : public BaseHandle<MessageAttachLogin> {
 public:
  static constexpr quint16 kCmd = 20000;
  static constexpr quint16 kAnswerCmd = 20001;

  Messagex message;
  quint32 verson = 0;
  QString userName;
  QString password;
  quint16 sourceType = 0;
  quint32 systemType = 0;

  void fields(auto& f) {
    f(message, verson, fixed<260>(userName), fixed<36>(password), sourceType);
    if (contextIdentifier != kWServerContext) f(systemType);
  }
};
