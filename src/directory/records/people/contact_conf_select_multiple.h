#pragma once

#include "protocol/codec/base_vo.h"

// Asks for one setting of several persons; type 2 is how they take friend requests.
class ContactConfSelectMultiple : public BaseVo<ContactConfSelectMultiple> {
 public:
  quint32 type = 0;
  QList<quint32> personIds;

  void fields(auto& f) {
    auto count = quint32(personIds.size());
    f(type, count, counted(personIds, count));
  }
};
