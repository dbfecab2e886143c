#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Persons have joined a public group.
class GroupAddMemberNotify : public BaseVo<GroupAddMemberNotify> {
 public:
  quint32 updateTime = 0;
  quint64 recvSid = 0;
  quint32 groupId = 0;
  quint32 count = 0;
  QList<quint32> partnerIds;

  void fields(auto& f) { f(updateTime, recvSid, groupId, count, counted(partnerIds, count)); }
};

inline const Received<GroupAddMemberNotify> receivedGroupAddMemberNotify{144};
