#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Another session of the user's account has come or gone.
class SelfStateNotify : public BaseHandle<SelfStateNotify> {
 public:
  Messagex mMessage;
  quint16 mSourcetype = 0;
  quint16 mState = 0;
  quint32 sessionid = 0;

  void fields(auto& f) { f(mMessage, mSourcetype, mState, sessionid); }
};

inline const Received<SelfStateNotify> receivedSelfStateNotify{93};
