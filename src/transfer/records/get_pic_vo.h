#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A picture that the server sends. Nobody asks for one any more.
class GetPicVo : public BaseVo<GetPicVo> {
 public:
  QString name;
  quint32 dataLen = 0;
  QByteArray data;

  void fields(auto& f) { f(name, dataLen, counted(data, dataLen)); }
};

inline const Received<GetPicVo> receivedGetPicVo{77};
