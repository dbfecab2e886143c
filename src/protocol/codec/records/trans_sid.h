#pragma once

#include "protocol/codec/base_handle.h"

// A request about one stored thing: its id under a transaction id.
class TransSid : public BaseHandle<TransSid> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 sid = 0;

  void fields(auto& f) { f(message, transid, sid); }
};
