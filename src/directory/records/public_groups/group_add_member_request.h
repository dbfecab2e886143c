#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// The user is invited into a public group.
class GroupAddMemberRequest : public BaseHandle<GroupAddMemberRequest, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 recvSidHigh = 0;
  quint32 recvSidLow = 0;
  quint32 reqid = 0;
  quint32 groupid = 0;
  quint32 masterid = 0;
  quint32 operationid = 0;
  QString operationName;
  QString name;
  QString synopsis;
  quint32 update_time = 0;  // not on the wire

  quint64 recvSid() const { return quint64(recvSidHigh) << 32 | recvSidLow; }
  void setEnvelope(quint64, quint32 time, bool isRead) override {
    update_time = time;
    this->isRead = isRead;
  }

  BaseChat* persistentInContext(SaveContext& save) override;

  void fields(auto& f) {
    f(mMessage, recvSidHigh, recvSidLow, reqid, groupid, masterid, operationid, fixed<257>(operationName),
      fixed<61>(name), fixed<769>(synopsis));
  }
};

inline const Received<GroupAddMemberRequest> receivedGroupAddMemberRequest{237};
