#pragma once

#include "protocol/codec/base_handle.h"

// Lets a person write to the user for a while (type 0), or no longer (1).
class TempFriendHandle : public BaseHandle<TempFriendHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint32 type = 0;

  void fields(auto& f) { f(mMessage, transid, friendid, type); }
};
