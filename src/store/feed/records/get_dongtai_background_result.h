#pragma once

#include "protocol/codec/base_handle.h"
#include "protocol/codec/data_handle_factory.h"

// The picture above a person's feed; `fileid` 0 when there is none.
class GetDongtaiBackgroundResult : public BaseHandle<GetDongtaiBackgroundResult> {
 public:
  Messagex mMessage;
  quint32 transid = 0;
  quint32 contactid = 0;
  quint32 fileid = 0;
  quint32 filesize = 0;
  quint32 updatetime = 0;

  void fields(auto& f) { f(mMessage, transid, contactid, fileid, filesize, updatetime); }
};

inline const Received<GetDongtaiBackgroundResult> receivedGetDongtaiBackgroundResult{230};
