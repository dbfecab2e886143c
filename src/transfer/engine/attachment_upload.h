#pragma once

#include "transfer/engine/attachment_operation.h"

// Brings files to the attachment server. One is up when the server has said so, and not before.
class AttachmentUpload : public AttachmentOperation {
 protected:
  using AttachmentOperation::AttachmentOperation;

 private:
  void move(TransferFile& file) override;
  // `position` is where the file stands, before and after.
  TransferEnd upload(TransferFile& file, FileFacts facts, qint64& position);
  void settle(TransferFile& file, TransferEnd end, std::optional<qint64> position);
};
