#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/context_names.h"

// Asks for the ids of all messages above the given one.
class MessageSyncRequest : public BaseHandle<MessageSyncRequest> {
 public:
  Messagex mMessage;
  quint32 mContactId = 0;
  quint32 mRecvSidHigh = 0;
  quint32 mRecvSidLow = 0;

  void fields(auto& f) {
    f(mMessage);
    if (contextIdentifier != kWServerContext) f(mContactId);
    f(mRecvSidHigh, mRecvSidLow);
  }
};
