#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// What became of the user's reply to a join request or an invitation; `replyState` repeats the reply.
class GroupJoinReplyResult : public BaseHandle<GroupJoinReplyResult, StoredRecord> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 reqid = 0;
  quint32 sid = 0;
  quint16 replyState = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, reqid, sid, replyState, state, update_time); }

 private:
  BaseChat* store(SaveContext& save) override;
};

inline const Received<GroupJoinReplyResult> receivedGroupJoinReplyResult{236};
