#pragma once

#include "protocol/codec/base_vo.h"

// Changes the user's settings on the server. A position that is not to change is -1.
class SetContactConfVo : public BaseVo<SetContactConfVo> {
 public:
  quint32 transid = 0;
  quint32 confCount = 0;
  QList<quint32> contactConfs;

  void fields(auto& f) { f(transid, confCount, counted(contactConfs, confCount)); }
};
