#pragma once

#include "transfer/engine/proxy_upload.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file.h"

// Sends the offline file of a message and tells its receivers. FileTranslation::createOperation() makes it.
class UploadFileOperation final : public ProxyUpload {
 public:
  explicit UploadFileOperation(const FileTranslation& row)
      : ProxyUpload(row.operationName(), std::make_shared<OfflineFile>(row)) {}
};
