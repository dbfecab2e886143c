#pragma once

#include "protocol/codec/base_vo.h"

// The user leaves a multi-person chat.
class ChatExitVo : public BaseVo<ChatExitVo> {
 public:
  quint32 creatId = 0;
  quint32 chatId = 0;
  quint32 partnersCount = 0;
  QList<quint32> partnerIds;

  void fields(auto& f) { f(creatId, chatId, partnersCount, counted(partnerIds, partnersCount)); }
};
