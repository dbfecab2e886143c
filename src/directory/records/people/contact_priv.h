#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// The departments that the user may see; 0 among them is all.
class ContactPriv : public BaseVo<ContactPriv> {
 public:
  quint32 updateTime = 0;
  QList<quint32> deptAccounts;

  void fields(auto& f) {
    f(updateTime);
    quint32 count = quint32(f.decoding ? f.left() / 4 : deptAccounts.size());
    f(counted(deptAccounts, count));
  }
};

inline const Received<ContactPriv> receivedContactPriv{125};
