#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// A person has left a multi-person chat.
class ChatExitNotification : public BaseHandle<ChatExitNotification, StoredRecord> {
 public:
  Messagex mMessage;
  quint32 mRecvSidHigh = 0;
  quint32 mRecvSidLow = 0;
  quint32 updateTime = 0;
  quint32 mStartId = 0;
  quint32 mChatId = 0;
  quint32 mId = 0;

  quint64 recvSid() const { return quint64(mRecvSidHigh) << 32 | mRecvSidLow; }
  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    mRecvSidHigh = quint32(recvSid >> 32);
    mRecvSidLow = quint32(recvSid);
    updateTime = time;
    this->isRead = isRead;
  }

  void fields(auto& f) { f(mMessage, mRecvSidHigh, mRecvSidLow, updateTime, mStartId, mChatId, mId); }

 private:
  std::optional<quint64> knownBy() const override { return recvSid(); }
  BaseChat* store(SaveContext& save) override;
};

inline const Received<ChatExitNotification> receivedChatExitNotification{23};
