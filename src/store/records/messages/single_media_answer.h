#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The answer to an invitation to a call.
class SingleMediaAnswer : public BaseHandle<SingleMediaAnswer> {
 public:
  Messagex mMessage;
  quint32 mSidHigh = 0;
  quint32 mSidLow = 0;
  quint32 mFrom = 0;
  quint32 mTo = 0;
  quint32 mAck = 0;
  quint32 mIp = 0;
  quint16 mPort = 0;
  quint16 mType = 0;

  void fields(auto& f) { f(mMessage, mSidHigh, mSidLow, mFrom, mTo, mAck, mIp, mPort, mType); }
};

inline const Received<SingleMediaAnswer> receivedSingleMediaAnswer{156};
