#pragma once

#include "transfer/engine/attachment_download.h"

// Works off ChatAttachRecvList.
class AttachDownloadOperation final : public AttachmentDownload {
 public:
  explicit AttachDownloadOperation(WaitingList& list) : AttachmentDownload("AttachDownloadOperation", list) {}
};
