#pragma once

#include "transfer/engine/proxy_download.h"
#include "transfer/file_translation.h"
#include "transfer/offline_files/offline_file.h"

// Fetches the offline file of a message. FileTranslation::createOperation() makes it.
class DownLoadFileOperation final : public ProxyDownload {
 public:
  explicit DownLoadFileOperation(const FileTranslation& row)
      : ProxyDownload(row.operationName(), std::make_shared<OfflineFile>(row)) {}

  // Main thread, also while it runs.
  void setDelegate(std::weak_ptr<AttachDownloadOperationDelegate> delegate) {
    static_cast<OfflineFile&>(*file_).delegate = std::move(delegate);
  }

 private:
  bool handOver() override { return static_cast<OfflineFile&>(*file_).fetchAsAttachment(); }
};
