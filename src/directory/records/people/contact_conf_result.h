#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a change of the user's settings; state 1 is success.
class ContactConfResult : public BaseHandle<ContactConfResult> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, state, update_time); }
};

inline const Received<ContactConfResult> receivedContactConfResult{171};
