#pragma once

#include "protocol/codec/base_vo.h"

struct GroupingUpdateOne {
  quint32 sid = 0;
  quint32 nameLength = 0;
  QString groupingName;
  quint32 orderid = 0;

  void fields(auto& f) { f(sid, nameLength, counted(groupingName, nameLength), orderid); }
};

// Renames or reorders friend groupings.
class GroupingUpdate : public BaseVo<GroupingUpdate> {
 public:
  quint32 transid = 0;
  QList<GroupingUpdateOne> groupgings;

  void fields(auto& f) {
    auto count = quint32(groupgings.size());
    f(transid, count, counted(groupgings, count));
  }
};
