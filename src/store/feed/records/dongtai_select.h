#pragma once

#include "protocol/codec/base_vo.h"

struct DongtaiSelectMsg {
  quint32 sid = 0;
  quint32 actionType = 0;  // 1: the whole post; else what has happened to it since `updateTime`
  quint32 updateTime = 0;

  void fields(auto& f) {
    f(sid, actionType);
    if (actionType != 1) f(updateTime);
  }
};

// Asks for posts. This client doesn't: the server sends them by itself.
class DongtaiSelect : public BaseVo<DongtaiSelect> {
 public:
  quint32 transId = 0;
  quint32 count = 0;
  QList<DongtaiSelectMsg> dongtaiSelectMsgs;

  void fields(auto& f) { f(transId, count, counted(dongtaiSelectMsgs, count)); }
};
