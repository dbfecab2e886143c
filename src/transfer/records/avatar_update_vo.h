#pragma once

#include "protocol/codec/base_vo.h"

// The user's own new picture, as a file.
class AvatarUpdateVo : public BaseVo<AvatarUpdateVo> {
 public:
  quint32 dataLen = 0;
  QByteArray data;

  void fields(auto& f) { f(dataLen, counted(data, dataLen)); }
};
