#pragma once

#include "transfer/engine/attachment_upload.h"

// Works off ChatAttachSendList.
class AttachUploadOperation final : public AttachmentUpload {
 public:
  explicit AttachUploadOperation(WaitingList& list) : AttachmentUpload("AttachUploadOperation", list) {}
};
