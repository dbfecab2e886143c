#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// The answer to the user's join request: in state 0 the user is a member, in 6 the administrators are asked.
class GroupJoinRequestResult : public BaseHandle<GroupJoinRequestResult, StoredRecord> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 reqid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, reqid, sid, state, update_time); }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupJoinRequestResult> receivedGroupJoinRequestResult{234};
