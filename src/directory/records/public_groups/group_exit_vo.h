#pragma once

#include "protocol/codec/base_vo.h"

// Takes members out of a public group; the user alone leaves it.
class GroupExitVo : public BaseVo<GroupExitVo> {
 public:
  quint32 transid = 0;
  quint32 sid = 0;
  quint32 count = 0;
  QList<quint32> personIds;

  void fields(auto& f) { f(transid, sid, count, counted(personIds, count)); }
};
