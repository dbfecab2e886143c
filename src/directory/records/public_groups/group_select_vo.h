#pragma once

#include "protocol/codec/base_vo.h"

// Asks for the public groups that changed since `time`, naming those that the client has.
class GroupSelectVo : public BaseVo<GroupSelectVo> {
 public:
  quint32 time = 0;
  quint32 count = 0;
  QList<quint32> groupIds;

  void fields(auto& f) { f(time, count, counted(groupIds, count)); }
};
