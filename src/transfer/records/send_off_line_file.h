#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Tells a person, or the user's own computer, of a file that waits at the file proxy.
class SendOffLineFile : public BaseHandle<SendOffLineFile, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 mRecvSidHigh = 0;
  quint32 mRecvSidLow = 0;
  quint32 updateTime = 0;
  quint32 mFrom = 0;
  quint32 mTo = 0;
  quint32 mFileId = 0;
  quint32 mFileSizeHigh = 0;
  quint32 mFileSizeLow = 0;
  QString mFileName;

  quint64 recvSid() const { return quint64(mRecvSidHigh) << 32 | mRecvSidLow; }
  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    mRecvSidHigh = quint32(recvSid >> 32);
    mRecvSidLow = quint32(recvSid);
    updateTime = time;
    this->isRead = isRead;
  }

  void fields(auto& f) {
    f(mMessage);
    if (isPushed) f(mRecvSidHigh, mRecvSidLow, updateTime);
    f(mFrom, mTo, mFileId, mFileSizeHigh, mFileSizeLow, fixed<1024>(mFileName));
  }

 private:
  std::optional<quint64> knownBy() const override { return recvSid(); }
  BaseChat* store(SaveContext& save) override;
};

inline const Received<SendOffLineFile> receivedSendOffLineFile{41, 224};
