#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A grouping; one that was deleted has a state other than 0 and tells no more than that.
struct GroupingSelectOne {
  quint32 sid = 0;
  quint16 state = 0;
  quint32 lastUpdataTime = 0;
  quint32 orderid = 0;
  QString groupingName;

  void fields(auto& f) {
    f(sid, state, lastUpdataTime);
    if (state == 0) f(orderid, groupingName);
  }
};

// The friend groupings that changed since the given time.
class GroupingSelectResult : public BaseVo<GroupingSelectResult> {
 public:
  quint32 count = 0;
  QList<GroupingSelectOne> groupings;

  void fields(auto& f) {
    f(count);
    if (qint32(count) < 0) count = 0;
    f(counted(groupings, count));
  }
};

inline const Received<GroupingSelectResult> receivedGroupingSelectResult{177};
