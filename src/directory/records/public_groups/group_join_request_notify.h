#pragma once

#include "directory/records/notice_record.h"
#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Somebody asks to join a group that the user administers.
class GroupJoinRequestNotify : public BaseHandle<GroupJoinRequestNotify, GroupNotice> {
 public:
  Messagex message;
  quint32 contactid = 0;
  quint32 groupid = 0;
  quint32 reqid = 0;
  QString contactName;
  QString remark;

  void fields(auto& f) {
    f(message, recvSidHigh, recvSidLow, contactid, groupid, reqid, fixed<257>(contactName),
      fixed<193>(remark));
  }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupJoinRequestNotify> receivedGroupJoinRequestNotify{238};
