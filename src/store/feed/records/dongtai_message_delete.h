#pragma once

#include "protocol/codec/base_vo.h"

// Deletes notices about the feed: those listed (type 0) or all up to an id (type 1).
class DongtaiMessageDelete : public BaseVo<DongtaiMessageDelete> {
 public:
  quint32 transid = 0;
  quint32 type = 0;
  quint32 count = 0;
  QList<quint32> ids;
  quint32 maxId = 0;

  void fields(auto& f) {
    f(transid, type);
    if (type == 1) {
      f(maxId);
    } else {
      f(count, counted(ids, count));
    }
  }
};
