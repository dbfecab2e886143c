#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"
#include "store/records/stored_record.h"

// A place as a message. `flags` address it by type: the receiver; creator, chat, member count and members; or
// the public group. The numbers are decimal texts.
class LocationSendVo : public BaseVo<LocationSendVo, StoredRecord> {
 public:
  quint64 recvSid = 0;
  quint32 logTime = 0;
  quint32 senderId = 0;
  quint32 type = 0;
  QList<quint32> flags;
  quint32 jingduLength = 0;
  QString jingdu;
  quint32 weiduLength = 0;
  QString weidu;
  quint32 scaleLength = 0;
  QString scale;
  quint32 remarkLength = 0;
  QString remark;

  void setEnvelope(quint64 recvSid, quint32 time, bool isRead) override {
    this->recvSid = recvSid;
    this->logTime = time;
    this->isRead = isRead;
  }

  quint32 flagsCount() const { return quint32(flags.size()); }

  void fields(auto& f) {
    if (isPushed) f(recvSid, logTime);
    f(senderId, type);
    quint32 count = !f.decoding ? flagsCount() : type == 2 ? 3 : 1;
    f(counted(flags, count));
    if (f.decoding && type == 2) {
      QList<quint32> members;
      quint32 memberCount = flags.value(2);
      f(counted(members, memberCount));
      flags += members;
    }
    text(f, jingdu, jingduLength);
    text(f, weidu, weiduLength);
    text(f, scale, scaleLength);
    text(f, remark, remarkLength);
  }

  bool isSelfMessage() const;

 private:
  std::optional<quint64> knownBy() const override { return recvSid; }
  BaseChat* store(SaveContext& save) override;
  // A text that was cut off counts as empty; the message itself is kept.
  static void text(auto& f, QString& text, quint32& length) {
    f(length);
    if (f.decoding && length > f.left()) length = 0;
    f(counted(text, length));
  }
};

inline const Received<LocationSendVo> receivedLocationSendVo{245};
