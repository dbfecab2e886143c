#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// Invites a person to a call. Calls that were missed come back in a fetched message.
class SingleMediaInvite : public BaseHandle<SingleMediaInvite> {
 public:
  Messagex mMessage;
  quint32 mSidHigh = 0;
  quint32 mSidLow = 0;
  quint32 update_time = 0;
  quint32 mFrom = 0;
  quint32 mTo = 0;
  quint32 mIp = 0;
  quint16 mPort = 0;
  quint16 mType = 0;
  quint32 send_time = 0;  // not on the wire
  bool isRead = false;    // not on the wire

  void setEnvelope(quint64, quint32 time, bool isRead) override {
    send_time = time;
    this->isRead = isRead;
  }

  void fields(auto& f) { f(mMessage, mSidHigh, mSidLow, update_time, mFrom, mTo, mIp, mPort, mType); }
};

inline const Received<SingleMediaInvite> receivedSingleMediaInvite{155};
