#pragma once

#include "protocol/codec/base_handle.h"

// The login at the message server.
class LoginHandle : public BaseHandle<LoginHandle> {
 public:
  Messagex mMessage;
  quint32 mState = 0;
  QString mUsername;
  QString mPassword;
  quint32 mVersion = 0;
  quint16 mMaxCmd = 0;
  quint16 mSourcetype = 0;
  QString divice_token;
  QString divice_id;
  quint32 mLoginId = 0;
  quint32 city = 0;
  quint16 mul_online = 0;
  quint16 mClientId = 0;

  void fields(auto& f) {
    f(mMessage, mState, fixed<260>(mUsername), fixed<36>(mPassword), mVersion, mMaxCmd, mSourcetype,
      fixed<65>(divice_token), fixed<33>(divice_id), mLoginId, city, mul_online, mClientId);
  }
};
