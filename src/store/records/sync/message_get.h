#pragma once

#include "protocol/codec/base_vo.h"
#include "protocol/codec/data_handle_factory.h"

// A message fetched from the server's store. `message` is the record that a live one would have been, or null
// for a kind that this client doesn't know.
class MessageGet : public BaseVo<MessageGet> {
 public:
  quint32 type = 0;
  quint32 time = 0;
  quint64 recvSid = 0;
  quint32 isReadFlag = 0;
  std::shared_ptr<Parser> message;

  void read(ByteReader& reader);
  void write(ByteWriter& writer) const;
};

inline const Received<MessageGet> receivedMessageGet{214};
