#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Tells the members of a multi-person chat or a public group of a file that waits at the file proxy.
// `createrId` is 0 for a public group.
class SendOffLineFileGroup : public BaseVo<SendOffLineFileGroup, StoredRecord> {
 public:
  quint64 mRecvSid = 0;
  quint32 updateTime = 0;
  quint32 senderId = 0;
  quint32 receiverCount = 0;
  QList<quint32> receiverIds;
  quint32 dataLen = 0;
  quint32 chatPartnerCount = 0;
  QList<quint32> partnerIds;
  quint32 createrId = 0;
  quint32 chatId = 0;
  quint32 fileId = 0;
  quint32 fileSizeHigh = 0;
  quint32 fileSizeLow = 0;
  quint32 fileNameSize = 0;
  QString fileName;

  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    mRecvSid = recvSid;
    updateTime = time;
    this->isRead = isRead;
  }

  void fields(auto& f) {
    if (isPushed) f(mRecvSid, updateTime);
    f(senderId, receiverCount, counted(receiverIds, receiverCount), dataLen, chatPartnerCount,
      counted(partnerIds, chatPartnerCount), createrId, chatId, fileId, fileSizeHigh, fileSizeLow,
      fileNameSize, counted(fileName, fileNameSize));
  }

 private:
  std::optional<quint64> knownBy() const override { return mRecvSid; }
  BaseChat* store(SaveContext& save) override;
};

inline const Received<SendOffLineFileGroup> receivedSendOffLineFileGroup{43};
