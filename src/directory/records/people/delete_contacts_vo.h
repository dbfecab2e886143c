#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Persons and departments that were deleted.
class DeleteContactsVo : public BaseVo<DeleteContactsVo> {
 public:
  quint32 updateTime = 0;
  QList<quint32> ids;

  void fields(auto& f) {
    f(updateTime);
    quint32 count = quint32(f.decoding ? f.left() / 4 : ids.size());
    f(counted(ids, count));
  }
};

inline const Received<DeleteContactsVo> receivedDeleteContactsVo{68};
