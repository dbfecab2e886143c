#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A public group was dissolved.
class GroupDeleteNotify : public BaseHandle<GroupDeleteNotify> {
 public:
  Messagex message;
  quint32 groupId = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(message, groupId, updateTime); }
};

inline const Received<GroupDeleteNotify> receivedGroupDeleteNotify{141};
