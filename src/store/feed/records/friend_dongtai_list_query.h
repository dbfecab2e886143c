#pragma once

#include "protocol/codec/base_handle.h"

// Asks which posts a person has written since a time. This client doesn't: the server tells by itself.
class FriendDongtaiListQuery : public BaseHandle<FriendDongtaiListQuery> {
 public:
  Messagex mMessage;
  quint32 contactid = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, contactid, updateTime); }
};
