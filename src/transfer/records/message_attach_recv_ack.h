#pragma once

#include "protocol/codec/base_handle.h"

// Whether the file that was asked for follows, and from which position.
class MessageAttachRecvAck : public BaseHandle<MessageAttachRecvAck> {
 public:
  static constexpr quint16 kCmd = 20003;
  enum State : quint32 { kFollows = 0, kNotNow = 1, kFollowsFromElsewhere = 2, kNoFile = 4, kFailed = 10 };

  Messagex message;
  quint32 state = 0;
  quint32 fileSize = 0;
  quint32 startFileOffset = 0;

  void fields(auto& f) { f(message, state, fileSize, startFileOffset); }
};
