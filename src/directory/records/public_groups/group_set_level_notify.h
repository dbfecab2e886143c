#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A member of a public group has a new level.
class GroupSetLevelNotify : public BaseHandle<GroupSetLevelNotify> {
 public:
  Messagex message;
  quint32 transid = 0;
  quint32 groupId = 0;
  quint32 personId = 0;
  quint16 level = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(message, transid, groupId, personId, level, updateTime); }
};

inline const Received<GroupSetLevelNotify> receivedGroupSetLevelNotify{150};
