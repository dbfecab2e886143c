#pragma once

#include "protocol/codec/base_handle.h"

// Asks for the user's settings.
class ContactConfSelect : public BaseHandle<ContactConfSelect> {
 public:
  Messagex mMessage;
  quint32 update_time = 0;

  void fields(auto& f) { f(mMessage, update_time); }
};
