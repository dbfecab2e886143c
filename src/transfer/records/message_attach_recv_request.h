#pragma once

#include "protocol/codec/base_handle.h"

// Asks the attachment server for one file.
class MessageAttachRecvRequest : public BaseHandle<MessageAttachRecvRequest> {
 public:
  static constexpr quint16 kCmd = 20002;

  Messagex message;
  quint32 fromId = 0;
  quint32 fileId = 0;
  quint32 startFileOffset = 0;
  QString checkSum;
  quint16 type = 0;

  void fields(auto& f) { f(message, fromId, fileId, startFileOffset, fixed<33>(checkSum), type); }
};
