#pragma once

#include "protocol/codec/base_vo.h"

// Asks for messages by their ids.
class MessageStatusSync : public BaseVo<MessageStatusSync> {
 public:
  quint32 count = 0;
  QList<quint64> recvSids;

  void fields(auto& f) { f(count, counted(recvSids, count)); }
};
