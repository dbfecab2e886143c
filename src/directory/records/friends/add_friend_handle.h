#pragma once

#include "protocol/codec/base_handle.h"

// Asks a person to become a friend.
class AddFriendHandle : public BaseHandle<AddFriendHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint32 groupingsid = 0;
  QString remark;

  void fields(auto& f) { f(mMessage, transid, friendid, groupingsid, fixed<193>(remark)); }
};
