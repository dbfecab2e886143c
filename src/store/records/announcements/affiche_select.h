#pragma once

#include "protocol/codec/base_handle.h"

// Asks for the announcements, receipts and read marks that are newer than these times.
class AfficheSelect : public BaseHandle<AfficheSelect> {
 public:
  Messagex mMessage;
  quint32 updateTime = 0;
  quint32 replyUpdateTime = 0;
  quint32 readStateUpdateTime = 0;

  void fields(auto& f) { f(mMessage, updateTime, replyUpdateTime, readStateUpdateTime); }
};
