#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// A notice of the organisation's office system. Its texts end with a zero byte; the lengths before them
// decide nothing.
class OARecVo : public BaseVo<OARecVo, StoredRecord> {
 public:
  quint64 recvSid = 0;
  quint32 logTime = 0;
  quint32 time = 0;
  quint32 oaSysNameLength = 0;
  QString oaSysName;
  quint32 emailLength = 0;
  QString email;
  quint32 senderNameLength = 0;
  QString senderName;
  quint32 titleLength = 0;
  QString title;
  quint32 contentLength = 0;
  QString content;

  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    this->recvSid = recvSid;
    this->logTime = time;
    this->isRead = isRead;
  }

  void fields(auto& f) {
    if (isPushed) f(recvSid, logTime);
    f(time, oaSysNameLength, oaSysName, emailLength, email, senderNameLength, senderName, titleLength, title,
      contentLength, content);
  }

 private:
  std::optional<quint64> knownBy() const override { return recvSid; }
  BaseChat* store(SaveContext& save) override;
};

inline const Received<OARecVo> receivedOARecVo{126};
