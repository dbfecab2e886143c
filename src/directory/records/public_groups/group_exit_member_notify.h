#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Persons have left a public group.
class GroupExitMemberNotify : public BaseVo<GroupExitMemberNotify> {
 public:
  quint32 updateTime = 0;
  quint32 groupId = 0;
  quint32 count = 0;
  QList<quint32> partnerIds;

  void fields(auto& f) { f(updateTime, groupId, count, counted(partnerIds, count)); }
};

inline const Received<GroupExitMemberNotify> receivedGroupExitMemberNotify{147};
