#pragma once

#include "protocol/codec/base_handle.h"

// Takes a person off the user's friends; with `deleteSelf` 0 the user off that person's as well.
class DeleteFriendHandle : public BaseHandle<DeleteFriendHandle> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 friendid = 0;
  quint16 deleteSelf = 0;

  void fields(auto& f) { f(mMessage, transid, friendid, deleteSelf); }
};
