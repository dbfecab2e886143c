#pragma once

#include "protocol/codec/base_handle.h"

// Asks for a person's card; person 0 is the user. Without other wishes it asks for all fields but the old ids
// and the time.
class ContactSelectSingleVo : public BaseHandle<ContactSelectSingleVo> {
 public:
  Messagex mMessage;
  quint32 mid = 0;
  quint32 num = 0;
  QList<quint16> mKeys;

  ContactSelectSingleVo() {
    num = 23;
    mKeys = QList<quint16>(num, 256);
    mKeys[2] = mKeys[3] = mKeys[19] = 0;
  }

  void fields(auto& f) { f(mMessage, mid, num, counted(mKeys, num)); }
};
