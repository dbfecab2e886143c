#pragma once

#include "protocol/codec/base_handle.h"

// Ends another session of the user's account.
class EnforceLogout : public BaseHandle<EnforceLogout> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 sessionid = 0;

  void fields(auto& f) { f(message, transid, sessionid); }
};
