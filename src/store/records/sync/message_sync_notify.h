#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A list on the server has changed and is to be asked for again.
class MessageSyncNotify : public BaseHandle<MessageSyncNotify> {
 public:
  Messagex message;
  quint16 type = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(message, type, updateTime); }
};

inline const Received<MessageSyncNotify> receivedMessageSyncNotify{165, 30034};
