#pragma once

#include "protocol/codec/base_handle.h"

// Asks which picture stands above a person's feed.
class GetDongtaiBackground : public BaseHandle<GetDongtaiBackground> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 contactid = 0;
  quint32 updatetime = 0;

  void fields(auto& f) { f(mMessage, transid, contactid, updatetime); }
};
