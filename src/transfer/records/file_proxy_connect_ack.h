#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The file proxy's answer to an upload request.
class FileProxyConnectAck : public BaseHandle<FileProxyConnectAck> {
 public:
  Messagex message;
  quint32 mState = 0;
  quint32 mFileSizeHigh = 0;
  quint32 mFileSizeLow = 0;
  quint16 mType = 0;

  void fields(auto& f) { f(message, mState, mFileSizeHigh, mFileSizeLow, mType); }
};

inline const Received<FileProxyConnectAck> receivedFileProxyConnectAck{26};
