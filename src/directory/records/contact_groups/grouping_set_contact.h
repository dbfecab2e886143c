#pragma once

#include "protocol/codec/base_vo.h"

// Moves friends into a grouping.
class GroupingSetContact : public BaseVo<GroupingSetContact> {
 public:
  quint32 transid = 0;
  quint32 sid = 0;
  QList<quint32> personIds;

  void fields(auto& f) {
    auto count = quint32(personIds.size());
    f(transid, sid, count, counted(personIds, count));
  }
};
