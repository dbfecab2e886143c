#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to the deletion of a friend; state 0 is success.
class DeleteFriendResultHandle : public BaseHandle<DeleteFriendResultHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint16 state = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, transid, friendid, state, updateTime); }
};

inline const Received<DeleteFriendResultHandle> receivedDeleteFriendResultHandle{193};
