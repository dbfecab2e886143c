#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

struct AfficheReceiptSelectResultOne {
  quint32 sid = 0;
  quint32 receiptTime = 0;  // of the newest one
  quint32 receiptCount = 0;
  QList<quint32> receipterIds;

  void fields(auto& f) { f(sid, receiptTime, receiptCount, counted(receipterIds, receiptCount)); }
};

// Who has given a receipt for which announcement.
class AfficheReceiptSelectResult : public BaseVo<AfficheReceiptSelectResult> {
 public:
  quint32 resultCount = 0;
  QList<AfficheReceiptSelectResultOne> results;

  void fields(auto& f) { f(resultCount, counted(results, resultCount)); }
};

inline const Received<AfficheReceiptSelectResult> receivedAfficheReceiptSelectResult{32012};
