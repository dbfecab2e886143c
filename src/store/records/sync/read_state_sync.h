#pragma once

#include "store/records/sync/read_state_set.h"

// The read states that changed since the user's last login here. `time` is what to ask from next.
class ReadStateSync : public BaseVo<ReadStateSync, ReadStateSet> {
 public:
  quint32 time = 0;

  void persistentInContext(SaveContext& save) const;

  void fields(auto& f) {
    f(time);
    ReadStateSet::fields(f);
  }
};

inline const Received<ReadStateSync> receivedReadStateSync{218};
