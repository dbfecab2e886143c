#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct DomainVo {
  QString domainName;
  QString showName;

  void fields(auto& f) { f(domainName, showName); }
};

// The organisations that the user can see beside the own one. Without any the answer is a number alone.
class DomainGroupVo : public BaseVo<DomainGroupVo> {
 public:
  quint32 gId = 0;
  QString groupName;
  QString remark;
  quint32 domainCount = 0;
  QList<DomainVo> domainsVo;

  void fields(auto& f) {
    f(gId);
    if (f.decoding && f.left() == 0) {
      gId = 0;  // whatever the number is, it names no group
      return;
    }
    f(groupName, remark, domainCount, counted(domainsVo, domainCount));
  }
};

inline const Received<DomainGroupVo> receivedDomainGroupVo{79};
