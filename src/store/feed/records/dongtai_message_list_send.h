#pragma once

#include "protocol/codec/base_vo.h"

// Asks for notices by their ids. This client doesn't: the server sends them by itself.
class DongtaiMessageListSend : public BaseVo<DongtaiMessageListSend> {
 public:
  quint32 transId = 0;
  quint32 count = 0;
  QList<quint32> ids;

  void fields(auto& f) { f(transId, count, counted(ids, count)); }
};
