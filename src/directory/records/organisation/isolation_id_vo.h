#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Whom the user may not write to. Types 1 and 3 are persons, 2 and 4 departments; the single id 0 is the
// user.
class IsolationIdVo : public BaseVo<IsolationIdVo> {
 public:
  quint32 type = 0;
  QList<quint32> ids;

  void fields(auto& f) {
    f(type);
    quint32 count = quint32(f.decoding ? f.left() / 4 : ids.size());
    f(counted(ids, count));
  }
};

inline const Received<IsolationIdVo> receivedIsolationIdVo{58};
