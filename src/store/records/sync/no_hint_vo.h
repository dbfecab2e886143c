#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// What was muted and unmuted since the given time.
class NoHintVo : public BaseVo<NoHintVo> {
 public:
  quint32 lastUpdateTime = 0;
  quint32 personCount = 0;
  QList<quint32> personList;
  quint32 groupCount = 0;
  QList<quint32> groupList;
  quint32 cancelPersonCount = 0;
  QList<quint32> cancelPersonList;
  quint32 cancelGroupCount = 0;
  QList<quint32> cancelGroupList;
  quint32 dongTaiCount = 0;
  QList<quint32> dongTaiList;
  quint32 cancelDongTaiCount = 0;
  QList<quint32> cancelDongTaiList;

  void fields(auto& f) {
    f(lastUpdateTime, personCount, counted(personList, personCount), groupCount,
      counted(groupList, groupCount), cancelPersonCount, counted(cancelPersonList, cancelPersonCount),
      cancelGroupCount, counted(cancelGroupList, cancelGroupCount), dongTaiCount,
      counted(dongTaiList, dongTaiCount), cancelDongTaiCount, counted(cancelDongTaiList, cancelDongTaiCount));
  }
};

inline const Received<NoHintVo> receivedNoHintVo{169};
