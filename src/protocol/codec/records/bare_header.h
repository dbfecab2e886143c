#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A packet that says all it has to say with its command.
class BareHeader : public BaseHandle<BareHeader> {
 public:
  Messagex message;

  void fields(auto& f) { f(message); }
};

inline const Received<BareHeader> receivedBareHeader{30005};
