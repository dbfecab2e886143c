#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The message server's answer to a login; the new session stands in its header. `securityCode` is a decimal
// text; servers without one leave it out.
class LoginResult : public BaseHandle<LoginResult> {
 public:
  enum Answer : quint32 {
    kWrongPassword = 0,
    kWelcome = 1,
    kDeleted = 2,
    kForbidden = 3,
    kWelcomeToRead = 4,  // the user may not send messages
    kTimeLimited = 6,
    kIpLimited = 7,
    kNeedsUpdate = 8,
    kForbiddenOnPhones = 9,
    kElsewhere = 15,
  };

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
