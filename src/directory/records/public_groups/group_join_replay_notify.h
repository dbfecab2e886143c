#pragma once

#include "directory/records/notice_record.h"
#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to the user's join request, or to an invitation of the user's.
class GroupJoinReplayNotify : public BaseHandle<GroupJoinReplayNotify, GroupNotice> {
 public:
  Messagex mMessage;
  quint32 groupid = 0;
  quint32 reqid = 0;
  quint32 operationId = 0;
  quint16 state = 0;
  QString operationName;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, groupid, reqid, operationId, state, fixed<257>(operationName));
  }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupJoinReplayNotify> receivedGroupJoinReplayNotify{239};
