#pragma once

#include "protocol/codec/base_vo.h"

// Deletes friend groupings; the friends in them stay friends.
class GroupingDelete : public BaseVo<GroupingDelete> {
 public:
  quint32 transid = 0;
  QList<quint32> sids;

  void fields(auto& f) {
    auto count = quint32(sids.size());
    f(transid, count, counted(sids, count));
  }
};
