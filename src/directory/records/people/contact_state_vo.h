#pragma once

#include "protocol/codec/fields.h"

// Whether a person is there: 0 offline, 1 away, 2 on the phone, 3 online. The wire has one value for the
// computer and one for the phone in a single number.
struct ContactStateVo {
  quint32 contactId = 0;
  quint64 pcState = 0;
  quint64 phoneState = 0;

  quint32 state() const { return pcState == 2 ? 3 : pcState == 1 ? 1 : quint32(phoneState); }
  void setState(quint32 state) {
    pcState = state & 0xFF;
    phoneState = state >> 8 & 0xFF;
  }

  void fields(auto& f) {
    quint32 state = quint32(phoneState << 8 | pcState);
    f(contactId, state);
    if (f.decoding) setState(state);
  }
};
