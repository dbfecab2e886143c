#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The app server's answer to a login.
class AppLoginResult : public BaseHandle<AppLoginResult> {
 public:
  Messagex mMessage;
  quint32 mAck = 0;
  QString securityCode;

  void fields(auto& f) {
    f(mMessage, mAck);
    if (f.left() > 0) f(fixed<33>(securityCode));
  }
};

inline const Received<AppLoginResult> receivedAppLoginResult{30003};
