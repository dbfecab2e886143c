#pragma once

#include "protocol/codec/base_vo.h"

// Names the receivers of an uploaded file to the file proxy: ids alone, without a count.
class Recevers : public BaseVo<Recevers> {
 public:
  QList<quint32> receverIds;

  quint32 count() const { return quint32(receverIds.size()); }

  void fields(auto& f) {
    quint32 count = f.decoding ? quint32(f.left() / 4) : this->count();
    f(counted(receverIds, count));
  }
};
