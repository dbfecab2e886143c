#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Who administers all public groups.
class GroupAdminSelectResult : public BaseVo<GroupAdminSelectResult> {
 public:
  quint32 update_time = 0;
  quint32 count = 0;
  QList<quint32> personIds;

  void fields(auto& f) { f(update_time, count, counted(personIds, count)); }
};

inline const Received<GroupAdminSelectResult> receivedGroupAdminSelectResult{152};
