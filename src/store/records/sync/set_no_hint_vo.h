#pragma once

#include "protocol/codec/base_vo.h"

// Mutes persons (0), groups (1) or persons' posts (4), or ends that (2, 3, 5).
class SetNoHintVo : public BaseVo<SetNoHintVo> {
 public:
  quint32 transid = 0;
  quint32 type = 0;
  quint32 count = 0;
  QList<quint32> personList;

  void fields(auto& f) { f(transid, type, count, counted(personList, count)); }
};
