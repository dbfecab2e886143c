#pragma once

#include "transfer/engine/attachment_upload.h"

// Works off WCAttachSendList.
class WCAttachUploadOperation final : public AttachmentUpload {
 public:
  explicit WCAttachUploadOperation(WaitingList& list) : AttachmentUpload("WCAttachUploadOperation", list) {}
};
