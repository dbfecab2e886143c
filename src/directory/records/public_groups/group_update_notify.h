#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// A public group was changed.
class GroupUpdateNotify : public BaseHandle<GroupUpdateNotify> {
 public:
  Messagex message;
  quint32 groupId = 0;
  quint32 updateTime = 0;
  quint16 validateType = 0;
  QString name;
  QString synopsis;

  void fields(auto& f) {
    f(message, groupId, updateTime, validateType, fixed<61>(name), fixed<769>(synopsis));
  }
};

inline const Received<GroupUpdateNotify> receivedGroupUpdateNotify{138};
