#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct ContactConfMultipleOne {
  quint32 personId = 0;
  quint32 value = 0;

  void fields(auto& f) { f(personId, value); }
};

// What several persons have set for the one setting that was asked for.
class ContactConfSelectMultipleResult : public BaseVo<ContactConfSelectMultipleResult> {
 public:
  quint32 type = 0;
  quint32 count = 0;
  QList<ContactConfMultipleOne> personConfs;

  void fields(auto& f) { f(type, count, counted(personConfs, count)); }
};

inline const Received<ContactConfSelectMultipleResult> receivedContactConfSelectMultipleResult{205};
