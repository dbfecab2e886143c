#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// The answer to the user's join request, or to an invitation of the user's.
class GroupJoinReplayNotify : public BaseHandle<GroupJoinReplayNotify, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 recvSidHigh = 0;
  quint32 recvSidLow = 0;
  quint32 groupid = 0;
  quint32 reqid = 0;
  quint32 operationId = 0;
  quint16 state = 0;
  QString operationName;
  quint32 update_time = 0;  // not on the wire

  quint64 recvSid() const { return quint64(recvSidHigh) << 32 | recvSidLow; }
  void setEnvelope(quint64, quint32 time, bool isRead) override {
    update_time = time;
    this->isRead = isRead;
  }

  BaseChat* persistentInContext(SaveContext& save) override;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, groupid, reqid, operationId, state, fixed<257>(operationName));
  }
};

inline const Received<GroupJoinReplayNotify> receivedGroupJoinReplayNotify{239};
