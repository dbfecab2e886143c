#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// One number: the time that a list is asked from, a result code.
class MessageAck : public BaseHandle<MessageAck> {
 public:
  Messagex mMessage;
  quint32 mAck = 0;

  void fields(auto& f) { f(mMessage, mAck); }
};

inline const Received<MessageAck> receivedMessageAck{5, 30004, 32018};
inline const ReceivedMail<MessageAck> receivedMailMessageAck{11, 17, 19, 22};
