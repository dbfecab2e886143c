#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// The answer to an invitation of the user's into a public group; `reqid` is the invitation.
class GroupAddMemberResult : public BaseHandle<GroupAddMemberResult, StoredRecord> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 reqid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, reqid, sid, state, update_time); }

 private:
  // The invitation as an item of the user's; one that is known stays as it is.
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupAddMemberResult> receivedGroupAddMemberResult{143};
