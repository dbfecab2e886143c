#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a request with a transaction id, and the time of the change on the server.
class TransAck2 : public BaseHandle<TransAck2> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, state, update_time); }
};

inline const Received<TransAck2> receivedTransAck2{228, 30029, 32004};
