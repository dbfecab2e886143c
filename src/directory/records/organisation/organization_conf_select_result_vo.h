#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// The switches of the organisation; the second one is the directory mode.
class OrganizationConfSelectResultVo : public BaseVo<OrganizationConfSelectResultVo> {
 public:
  quint32 updateTime = 0;
  quint32 count = 0;
  QList<quint32> settings;

  void fields(auto& f) { f(updateTime, count, counted(settings, count)); }
};

inline const Received<OrganizationConfSelectResultVo> receivedOrganizationConfSelectResultVo{203};
