#pragma once

#include "transfer/engine/attachment_operation.h"

// Fetches files and thumbnails from the attachment server, and asks again later for what it can't give yet.
class AttachmentDownload : public AttachmentOperation {
 protected:
  using AttachmentOperation::AttachmentOperation;

 private:
  void move(TransferFile& file) override;
  // `position` is where the file stands, before and after. The size of the facts becomes the server's.
  TransferEnd::Result download(TransferFile& file, FileFacts& facts, qint64& position);
  void settle(TransferFile& file, const FileFacts& facts, TransferEnd::Result result, qint64 position);
};
