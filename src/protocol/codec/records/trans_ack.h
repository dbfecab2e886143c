#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a request that took a transaction id. What `state` means depends on the command: 0 is
// success, but for the desktop's logout 1.
class TransAck : public BaseHandle<TransAck> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;

  void fields(auto& f) { f(message, transid, state); }
};

inline const Received<TransAck> receivedTransAck{97, 103, 32010, 32016};
