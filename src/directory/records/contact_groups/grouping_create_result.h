#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a new friend grouping, with its id and its place among the others.
class GroupingCreateResult : public BaseHandle<GroupingCreateResult> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 orderid = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, transid, sid, state, orderid, updateTime); }
};

inline const Received<GroupingCreateResult> receivedGroupingCreateResult{179};
