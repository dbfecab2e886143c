#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct AfficheReadSelectOne {
  quint32 afficheId = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(afficheId, updateTime); }
};

// The announcements that the user has read, on whatever device.
class AfficheReadSelect : public BaseVo<AfficheReadSelect> {
 public:
  quint32 count = 0;
  QList<AfficheReadSelectOne> results;

  void fields(auto& f) { f(count, counted(results, count)); }
};

inline const Received<AfficheReadSelect> receivedAfficheReadSelect{32020};
