#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Whether messages are pushed to the phone: `state` has the switch in its high half, and in its low half 1
// when that goes for times at the computer too, else 2.
class MessagePushSet : public BaseHandle<MessagePushSet> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;

  void fields(auto& f) { f(message, transid, state); }
};

inline const Received<MessagePushSet> receivedMessagePushSet{89};
