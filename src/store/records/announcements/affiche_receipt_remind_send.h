#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A publisher reminds these persons of their receipt. Only the session's delegates hear of it.
class AfficheReceiptRemindSend : public BaseVo<AfficheReceiptRemindSend> {
 public:
  quint64 recvSid = 0;
  quint32 logTime = 0;
  quint32 transId = 0;
  quint32 afficheId = 0;
  quint32 personIdCount = 0;
  QList<quint32> personIds;

  void fields(auto& f) {
    if (isPushed) f(recvSid, logTime);
    f(transId, afficheId, personIdCount, counted(personIds, personIdCount));
  }
};

inline const Received<AfficheReceiptRemindSend> receivedAfficheReceiptRemindSend{268};
