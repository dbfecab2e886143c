#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Tells the sender of a file that the receiver has it. `recvType` 0 is a computer.
class OfflineFileFeedback : public BaseHandle<OfflineFileFeedback, StoredRecord> {
 public:
  Messagex message;
  quint32 fromId = 0;
  quint32 toId = 0;
  quint32 fileId = 0;
  quint32 sizeHigh = 0;
  quint32 sizeLow = 0;
  quint32 sidHigh = 0;
  quint32 sidLow = 0;
  quint32 sendTime = 0;
  quint16 ack = 0;
  quint16 recvType = 0;
  QString fileName;

  quint64 recvSid() const { return quint64(sidHigh) << 32 | sidLow; }
  // Id and time stand in the record itself.
  void setEnvelope(quint64, quint32, bool isRead) override { this->isRead = isRead; }

  void fields(auto& f) {
    f(message, fromId, toId, fileId, sizeHigh, sizeLow, sidHigh, sidLow, sendTime, ack, recvType,
      fixed<256>(fileName));
  }

 private:
  std::optional<quint64> knownBy() const override { return recvSid(); }
  BaseChat* store(SaveContext& save) override;
};

inline const Received<OfflineFileFeedback> receivedOfflineFileFeedback{270};
