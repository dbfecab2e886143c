#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The server's acknowledgement of a message: the id that it gave the message, and its time in seconds since
// 1970.
class MessageNoneSid : public BaseHandle<MessageNoneSid> {
 public:
  Messagex mMessage;
  quint32 sidHigh = 0;
  quint32 sidLow = 0;
  quint32 serverTime = 0;

  void fields(auto& f) { f(mMessage, sidHigh, sidLow, serverTime); }
};

inline const Received<MessageNoneSid> receivedMessageNoneSid{208};
