#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to a change of a public group.
class GroupTransAck : public BaseHandle<GroupTransAck> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, sid, state, update_time); }
};

inline const Received<GroupTransAck> receivedGroupTransAck{134, 137, 140, 146};

// The same with the server's number of a request to join. No command brings it.
class GroupTransAck2 : public BaseHandle<GroupTransAck2> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 reqid = 0;
  quint32 sid = 0;
  quint16 state = 0;
  quint32 update_time = 0;

  void fields(auto& f) { f(message, transid, reqid, sid, state, update_time); }
};
