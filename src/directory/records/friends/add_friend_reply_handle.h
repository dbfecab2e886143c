#pragma once

#include "protocol/codec/base_handle.h"

// The answer to a friend request: 0 agrees and adds the person too, 1 agrees, 2 refuses.
class AddFriendReplyHandle : public BaseHandle<AddFriendReplyHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint32 groupingsid1 = 0;
  quint32 groupingsid2 = 0;
  quint16 mState = 0;
  QString remark;

  void fields(auto& f) {
    f(mMessage, transid, friendid, groupingsid1, groupingsid2, mState, fixed<193>(remark));
  }
};
