#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a change of contact groups; state 0 is success.
class CustomGroupUpdateResult : public BaseHandle<CustomGroupUpdateResult> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(mMessage, transid, state, update_time); }
};

inline const Received<CustomGroupUpdateResult> receivedCustomGroupUpdateResult{101};
