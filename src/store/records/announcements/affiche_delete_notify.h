#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// An announcement has been taken back.
class AfficheDeleteNotify : public BaseHandle<AfficheDeleteNotify> {
 public:
  Messagex mMessage;
  quint32 afficheId = 0;
  quint32 updateTime = 0;

  void fields(auto& f) { f(mMessage, afficheId, updateTime); }
};

inline const Received<AfficheDeleteNotify> receivedAfficheDeleteNotify{32006};
