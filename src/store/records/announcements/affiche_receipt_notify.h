#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Somebody has given a receipt just now.
class AfficheReceiptNotify : public BaseHandle<AfficheReceiptNotify> {
 public:
  Messagex mMessage;
  quint32 afficheId = 0;
  quint32 contactId = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, afficheId, contactId, updateTime); }
};

inline const Received<AfficheReceiptNotify> receivedAfficheReceiptNotify{32014};
