#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct DongtaiUpdateList {
  quint32 sid = 0;
  quint32 updatetime = 0;

  void fields(auto& f) { f(sid, updatetime); }
};

// Which posts have changed.
class DongtaiUpdateListSelect : public BaseVo<DongtaiUpdateListSelect> {
 public:
  quint32 transId = 0;
  quint32 count = 0;
  QList<DongtaiUpdateList> dongtaiUpdateLists;

  void fields(auto& f) { f(transId, count, counted(dongtaiUpdateLists, count)); }
};

inline const Received<DongtaiUpdateListSelect> receivedDongtaiUpdateListSelect{30031};
