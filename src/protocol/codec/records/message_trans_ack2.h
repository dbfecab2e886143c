#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a change of the friend groupings.
class MessageTransAck2 : public BaseHandle<MessageTransAck2> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint16 state = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, transid, state, updateTime); }
};

inline const Received<MessageTransAck2> receivedMessageTransAck2{181, 183, 185};
