#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a new contact group: `sid` is its id, `mid` the one that the request gave it.
class CustomGroupCreateResult : public BaseHandle<CustomGroupCreateResult> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 mid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(mMessage, transid, mid, sid, state, update_time); }
};

inline const Received<CustomGroupCreateResult> receivedCustomGroupCreateResult{99};
