#pragma once

#include "protocol/codec/base_vo.h"

struct UpdateCustomGroupVo {
  quint32 mid = 0;
  quint32 sid = 0;
  QString name;
  QString members;
  quint32 orderid = 0;
  quint32 chatid = 0;

  void fields(auto& f) { f(mid, sid, name, members, orderid, chatid); }
};

// Changes contact groups.
class UpdateCustomGroupsVo : public BaseVo<UpdateCustomGroupsVo> {
 public:
  quint32 transid = 0;
  quint32 count = 0;
  QList<UpdateCustomGroupVo> groupsList;

  void fields(auto& f) { f(transid, count, counted(groupsList, count)); }
};
