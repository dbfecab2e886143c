#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Somebody has answered the user's friend request.
class AddFriendReplyNotifyHandle : public BaseHandle<AddFriendReplyNotifyHandle, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 recvSidHigh = 0;
  quint32 recvSidLow = 0;
  quint32 friendid = 0;
  quint32 groupingsid = 0;
  quint16 mState = 0;
  QString remark;
  quint32 updateTime = 0;

  quint64 recvSid() const { return quint64(recvSidHigh) << 32 | recvSidLow; }
  void setEnvelope(quint64 recvSid, quint32, bool isRead) override {
    recvSidHigh = quint32(recvSid >> 32);
    recvSidLow = quint32(recvSid);
    this->isRead = isRead;
  }

  BaseChat* persistentInContext(SaveContext& save) override;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, friendid, groupingsid, mState, fixed<193>(remark), updateTime);
  }
};

inline const Received<AddFriendReplyNotifyHandle> receivedAddFriendReplyNotifyHandle{201};
