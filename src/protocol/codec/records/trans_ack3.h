#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a request with a transaction id about one stored thing, whose id it tells.
class TransAck3 : public BaseHandle<TransAck3> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 sid = 0;
  quint32 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, sid, state, update_time); }
};

inline const Received<TransAck3> receivedTransAck3{30009, 30011, 30017, 30019, 30027, 30033, 32002};
