#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The message server's answer to a login; the new session stands in its header. `securityCode` is a decimal
// text; servers without one leave it out.
class LoginResult : public BaseHandle<LoginResult> {
 public:
  Messagex mMessage;
  quint32 mAck = 0;
  quint32 lastLoginTime = 0;
  quint32 orgType = 0;
  QString securityCode;

  void fields(auto& f) {
    f(mMessage, mAck, lastLoginTime, orgType);
    if (f.left() > 0) f(fixed<33>(securityCode));
  }
};

inline const Received<LoginResult> receivedLoginResult{4};
