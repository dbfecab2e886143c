#pragma once

#include "protocol/codec/base_handle.h"

// Asks to join a public group.
class GroupJoinRequest : public BaseHandle<GroupJoinRequest> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 groupid = 0;
  QString remark;

  void fields(auto& f) { f(mMessage, transid, groupid, fixed<193>(remark)); }
};
