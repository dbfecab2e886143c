#pragma once

#include "protocol/codec/base_handle.h"

// Whether the attachment server wants the file that was announced, and from which position.
class MessageAttachSendAck : public BaseHandle<MessageAttachSendAck> {
 public:
  static constexpr quint16 kCmd = 20005;
  enum State : quint32 {
    kAccepted = 0,
    kTooLarge = 2,
    kFromTheStart = 3,
    kGoOn = 4,
    kHasIt = 5,
    kFailed = 10
  };

  Messagex message;
  quint32 state = 0;
  quint32 startFileOffset = 0;  // with kTooLarge the largest size

  void fields(auto& f) { f(message, state, startFileOffset); }
};
