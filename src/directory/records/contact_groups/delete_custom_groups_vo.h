#pragma once

#include "protocol/codec/base_vo.h"

struct DeleteCustomGroupVo {
  quint32 mid = 0;
  quint32 sid = 0;

  void fields(auto& f) { f(mid, sid); }
};

// Deletes contact groups.
class DeleteCustomGroupsVo : public BaseVo<DeleteCustomGroupsVo> {
 public:
  quint32 transid = 0;
  quint32 count = 0;
  QList<DeleteCustomGroupVo> groupsList;

  void fields(auto& f) { f(transid, count, counted(groupsList, count)); }
};
