#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// One session of the user's account. Source types 0 and 1 are desktop clients.
struct OnlinePersionVo {
  quint16 mSourcetype = 0;
  quint32 sessionid = 0;

  bool isDesktop() const { return mSourcetype <= 1; }
  void fields(auto& f) { f(mSourcetype, sessionid); }
};

// All sessions that the user's account has at the moment.
class OnlineListVo : public BaseVo<OnlineListVo> {
 public:
  quint32 count = 0;
  QList<OnlinePersionVo> list;

  void fields(auto& f) { f(count, counted(list, count)); }
};

inline const Received<OnlineListVo> receivedOnlineListVo{95};
