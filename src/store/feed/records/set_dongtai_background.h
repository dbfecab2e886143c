#pragma once

#include "protocol/codec/base_handle.h"

// Puts an uploaded picture above the user's feed.
class SetDongtaiBackground : public BaseHandle<SetDongtaiBackground> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 fileid = 0;
  quint32 filesize = 0;

  void fields(auto& f) { f(mMessage, transid, fileid, filesize); }
};
