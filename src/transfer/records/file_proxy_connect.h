#pragma once

#include "protocol/codec/base_handle.h"

// Login and request in one: all that the file proxy hears before a file's bytes. The ids of `mTo` receivers
// follow that of an upload; in that of a download `mTo` is who asks.
class FileProxyConnect : public BaseHandle<FileProxyConnect> {
 public:
  static constexpr quint16 kUpload = 25;
  static constexpr quint16 kDownload = 29;

  Messagex message;
  quint32 mVersion = 0;
  quint32 mFrom = 0;
  quint32 mTo = 0;
  quint32 mId = 0;
  quint32 mFileSizeHigh = 0;
  quint32 mFileSizeLow = 0;
  quint32 mStartFileSizeHigh = 0;
  quint32 mStartFileSizeLow = 0;
  QString mUsername;
  QString mPassword;
  QString mCheckSum;
  quint16 mType = 0;
  quint16 mSourcetype = 0;
  quint16 mSystemType = 0;

  void fields(auto& f) {
    f(message, mVersion, mFrom, mTo, mId, mFileSizeHigh, mFileSizeLow, mStartFileSizeHigh, mStartFileSizeLow,
      fixed<260>(mUsername), fixed<36>(mPassword), fixed<33>(mCheckSum), mType, mSourcetype, mSystemType);
  }
};
