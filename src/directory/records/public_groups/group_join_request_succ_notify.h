#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Somebody has joined a group that the user administers.
class GroupJoinRequestSuccNotify : public BaseHandle<GroupJoinRequestSuccNotify, StoredRecord> {
 public:
  Messagex message;
  quint32 recvSidHigh = 0;
  quint32 recvSidLow = 0;
  quint32 contactid = 0;
  quint32 groupid = 0;
  quint32 reqid = 0;
  QString contactName;
  quint32 update_time = 0;  // not on the wire

  quint64 recvSid() const { return quint64(recvSidHigh) << 32 | recvSidLow; }
  void setEnvelope(quint64, quint32 time, bool isRead) override {
    update_time = time;
    this->isRead = isRead;
  }

  BaseChat* persistentInContext(SaveContext& save) override;

  void fields(auto& f) {
    f(message, recvSidHigh, recvSidLow, contactid, groupid, reqid, fixed<257>(contactName));
  }
};

inline const Received<GroupJoinRequestSuccNotify> receivedGroupJoinRequestSuccNotify{242};
