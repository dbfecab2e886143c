#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a TempFriendHandle. It changes nothing here.
class TempFriendResultHandle : public BaseHandle<TempFriendResultHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint16 mState = 0;

  void fields(auto& f) { f(mMessage, transid, friendid, mState); }
};

inline const Received<TempFriendResultHandle> receivedTempFriendResultHandle{195};
