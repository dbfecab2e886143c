#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// What the user may do. Each value is 0 or 1, or -1 when it has not changed.
class PrivilegeSelectResult : public BaseVo<PrivilegeSelectResult> {
 public:
  quint32 updateTime = 0;
  quint32 count = 0;
  QList<quint32> values;

  void fields(auto& f) { f(updateTime, count, counted(values, count)); }
};

inline const Received<PrivilegeSelectResult> receivedPrivilegeSelectResult{175};
