#pragma once

#include "protocol/codec/base_handle.h"

// Announces one file to the attachment server. The ids of `toCount` receivers follow it.
class MessageAttachSendRequest : public BaseHandle<MessageAttachSendRequest> {
 public:
  static constexpr quint16 kCmd = 20004;

  Messagex message;
  quint32 fromId = 0;
  quint32 toCount = 0;
  quint32 fileId = 0;
  quint32 fileSize = 0;
  quint32 startFileOffset = 0;
  QString checkSum;
  quint16 type = 0;

  void fields(auto& f) {
    f(message, fromId, toCount, fileId, fileSize, startFileOffset, fixed<33>(checkSum), type);
  }
};
