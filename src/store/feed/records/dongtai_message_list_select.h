#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct DongtaiMessageList {
  quint32 sid = 0;
  quint32 state = 0;

  void fields(auto& f) { f(sid, state); }
};

// Which notices about the feed there are.
class DongtaiMessageListSelect : public BaseVo<DongtaiMessageListSelect> {
 public:
  quint32 updatetime = 0;
  quint32 maxSid = 0;
  quint32 count = 0;
  QList<DongtaiMessageList> dongtaiMessageLists;

  void fields(auto& f) { f(updatetime, maxSid, count, counted(dongtaiMessageLists, count)); }
};

inline const Received<DongtaiMessageListSelect> receivedDongtaiMessageListSelect{30021};
