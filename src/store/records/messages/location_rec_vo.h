#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Whether the server took a location that the user sent; `mAck` 0 is yes.
class LocationRecVo : public BaseHandle<LocationRecVo, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 mKey1 = 0;
  quint32 mKey2 = 0;
  quint32 mAck = 0;
  quint32 mSidHigh = 0;
  quint32 mSidLow = 0;
  quint32 mRidHigh = 0;
  quint32 mRidLow = 0;

  quint64 sendSid() const { return quint64(mSidHigh) << 32 | mSidLow; }
  quint64 recvSid() const { return quint64(mRidHigh) << 32 | mRidLow; }

  void fields(auto& f) { f(mMessage, mKey1, mKey2, mAck, mSidHigh, mSidLow, mRidHigh, mRidLow); }

 private:
  // Returns the message that was sent.
  BaseChat* store(SaveContext& save) override;
};

inline const Received<LocationRecVo> receivedLocationRecVo{243};
