#pragma once

#include "protocol/codec/base_handle.h"

// The login at the mail server.
class MServerLogin : public BaseHandle<MServerLogin> {
 public:
  Messagex mMessage;
  QString mUsername;
  QString mPassword;
  quint16 mVersion = 0;
  quint16 mType = 0;
  quint16 mSourcetype = 0;
  quint32 mLoginId = 0;
  QString divice_token;
  QString divice_id;

  void fields(auto& f) {
    f(mMessage, fixed<260>(mUsername), fixed<36>(mPassword), mVersion, mType, mSourcetype, mLoginId,
      fixed<65>(divice_token), fixed<33>(divice_id));
  }
};
