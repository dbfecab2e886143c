#pragma once

#include "protocol/codec/base_vo.h"

// Makes a contact group.
class CreateCustomGroupVo : public BaseVo<CreateCustomGroupVo> {
 public:
  quint32 transid = 0;
  quint32 mid = 0;
  quint32 sid = 0;
  QString name;
  QString members;
  quint32 orderid = 0;

  void fields(auto& f) { f(transid, mid, sid, name, members, orderid); }
};
