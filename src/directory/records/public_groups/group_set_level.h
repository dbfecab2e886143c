#pragma once

#include "protocol/codec/base_handle.h"

// Makes a member of a public group its owner (1), an administrator (2) or an ordinary member (3).
class GroupSetLevel : public BaseHandle<GroupSetLevel> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 sid = 0;
  quint32 contactid = 0;
  quint16 level = 0;

  void fields(auto& f) { f(mMessage, transid, sid, contactid, level); }
};
