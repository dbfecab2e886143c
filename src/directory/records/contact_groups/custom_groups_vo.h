#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A contact group; one that was deleted has a state other than 0 and tells no more than that. `members` are
// ids separated by commas.
struct CustomGroupVo {
  quint32 sId = 0;
  quint32 clientTime = 0;
  quint16 state = 0;
  quint32 updateTime = 0;
  quint32 orderId = 0;
  quint32 chatId = 0;
  QString name;
  QString members;

  void fields(auto& f) {
    f(sId, clientTime, state, updateTime);
    if (state == 0) f(orderId, chatId, name, members);
  }
};

// The contact groups that changed since the given time.
class CustomGroupsVo : public BaseVo<CustomGroupsVo> {
 public:
  QList<CustomGroupVo> customGroups;

  void fields(auto& f) {
    auto count = quint32(customGroups.size());
    f(count, counted(customGroups, count));
  }
};

inline const Received<CustomGroupsVo> receivedCustomGroupsVo{105};
