#pragma once

#include "store/records/stored_record.h"

// A notice about friends or groups, which carries its id in two halves.
class NoticeRecord : public StoredRecord {
 public:
  quint32 recvSidHigh = 0;
  quint32 recvSidLow = 0;

  quint64 recvSid() const { return quint64(recvSidHigh) << 32 | recvSidLow; }
};

class FriendNotice : public NoticeRecord {
 public:
  void setEnvelope(quint64 recvSid, quint32, bool isRead) override {
    recvSidHigh = quint32(recvSid >> 32);
    recvSidLow = quint32(recvSid);
    this->isRead = isRead;
  }
};

class GroupNotice : public NoticeRecord {
 public:
  quint32 update_time = 0;  // not on the wire

  void setEnvelope(quint64, quint32 time, bool isRead) override {
    update_time = time;
    this->isRead = isRead;
  }
};
