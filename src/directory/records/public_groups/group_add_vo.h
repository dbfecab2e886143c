#pragma once

#include "protocol/codec/base_vo.h"

// Invites persons into a public group.
class GroupAddVo : public BaseVo<GroupAddVo> {
 public:
  quint32 transid = 0;
  quint32 sid = 0;
  quint32 count = 0;
  QList<quint32> personIds;

  void fields(auto& f) { f(transid, sid, count, counted(personIds, count)); }
};
