#pragma once

#include "directory/records/notice_record.h"
#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The user is invited into a public group.
class GroupAddMemberRequest : public BaseHandle<GroupAddMemberRequest, GroupNotice> {
 public:
  Messagex mMessage;
  quint32 reqid = 0;
  quint32 groupid = 0;
  quint32 masterid = 0;
  quint32 operationid = 0;
  QString operationName;
  QString name;
  QString synopsis;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, reqid, groupid, masterid, operationid, fixed<257>(operationName),
      fixed<61>(name), fixed<769>(synopsis));
  }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupAddMemberRequest> receivedGroupAddMemberRequest{237};
