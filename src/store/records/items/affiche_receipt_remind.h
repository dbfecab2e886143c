#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// Somebody has published an announcement and waits for the user's receipt.
class AfficheReceiptRemind : public BaseHandle<AfficheReceiptRemind, StoredRecord> {
 public:
  Messagex message;
  quint32 afficheId = 0;
  quint32 senderId = 0;
  quint32 sidHigh = 0;
  quint32 sidLow = 0;
  quint32 logTime = 0;

  quint64 recvSid() const { return quint64(sidHigh) << 32 | sidLow; }
  // Id and time stand in the record itself.
  void setEnvelope(quint64, quint32, bool isRead) override { this->isRead = isRead; }

  void fields(auto& f) { f(message, afficheId, senderId, sidHigh, sidLow, logTime); }

 private:
  std::optional<quint64> knownBy() const override { return recvSid(); }
  // A message from the author, whom the directory has to know.
  BaseChat* store(SaveContext& save) override;
};

inline const Received<AfficheReceiptRemind> receivedAfficheReceiptRemind{269};
