#pragma once

#include "protocol/codec/base_handle.h"

// Dissolves a public group.
class GroupDelete : public BaseHandle<GroupDelete> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 sid = 0;

  void fields(auto& f) { f(mMessage, transid, sid); }
};
