#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// Texts kept for an absent user, of an earlier server. Nobody handles it.
class TextOfflineVo : public BaseVo<TextOfflineVo> {
 public:
  quint32 textType = 0;
  quint32 sendTime = 0;
  QByteArray targetData;

  void fields(auto& f) {
    f(textType, sendTime);
    // Fewer than four bytes are no record.
    quint32 dataLen = quint32(f.decoding ? std::max<qsizetype>(f.left(), 4) : targetData.size());
    f(counted(targetData, dataLen));
  }
};

inline const Received<TextOfflineVo> receivedTextOfflineVo{20};
