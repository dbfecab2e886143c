#pragma once

#include "transfer/engine/attachment_download.h"

// Works off WCAttachRecvList.
class WCAttachDownloadOperation final : public AttachmentDownload {
 public:
  explicit WCAttachDownloadOperation(WaitingList& list)
      : AttachmentDownload("WCAttachDownloadOperation", list) {}
};
