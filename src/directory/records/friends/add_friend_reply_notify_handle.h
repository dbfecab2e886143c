#pragma once

#include "directory/records/notice_record.h"
#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Somebody has answered the user's friend request.
class AddFriendReplyNotifyHandle : public BaseHandle<AddFriendReplyNotifyHandle, FriendNotice> {
 public:
  Messagex mMessage;
  quint32 friendid = 0;
  quint32 groupingsid = 0;
  quint16 mState = 0;
  QString remark;
  quint32 updateTime = 0;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, friendid, groupingsid, mState, fixed<193>(remark), updateTime);
  }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<AddFriendReplyNotifyHandle> receivedAddFriendReplyNotifyHandle{201};
