#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The receiver of a message takes none from strangers.
class TempChatAnswerHandle : public BaseHandle<TempChatAnswerHandle> {
 public:
  Messagex mMessage;
  quint32 to = 0;
  quint32 ack = 0;
  quint32 sendSidHigh = 0;
  quint32 sendSidLow = 0;

  void fields(auto& f) { f(mMessage, to, ack, sendSidHigh, sendSidLow); }
};

inline const Received<TempChatAnswerHandle> receivedTempChatAnswerHandle{75};
