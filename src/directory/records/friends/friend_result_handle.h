#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The server's answer to a friend request or to the reply to one.
class FriendResultHandle : public BaseHandle<FriendResultHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint32 groupingsid = 0;
  quint16 replayState = 0;
  quint16 mState = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, transid, friendid, groupingsid, replayState, mState, updateTime); }
};

inline const Received<FriendResultHandle> receivedFriendResultHandle{189, 191};
