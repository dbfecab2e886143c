#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct DongtaiList {
  quint32 sid = 0;
  quint32 authorId = 0;
  quint32 updatetime = 0;
  quint32 state = 0;

  void fields(auto& f) { f(sid, authorId, updatetime, state); }
};

// Which posts there are, without their content.
class DongtaiListSync : public BaseVo<DongtaiListSync> {
 public:
  quint32 count = 0;
  QList<DongtaiList> dongTaiLists;

  void fields(auto& f) { f(count, counted(dongTaiLists, count)); }
};

inline const Received<DongtaiListSync> receivedDongtaiListSync{30013};
