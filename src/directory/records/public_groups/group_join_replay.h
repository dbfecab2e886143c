#pragma once

#include "protocol/codec/base_handle.h"

// The answer to a join request or an invitation: 0 agrees, 1 refuses.
class GroupJoinReplay : public BaseHandle<GroupJoinReplay> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 reqid = 0;
  quint16 state = 0;

  void fields(auto& f) { f(mMessage, transid, reqid, state); }
};
