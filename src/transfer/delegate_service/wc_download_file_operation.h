#pragma once

#include "transfer/delegate_service/wc_file_model.h"
#include "transfer/engine/proxy_download.h"

// Fetches one file of the delegate-based service from the file proxy.
class WCDownloadFileOperation final : public ProxyDownload {
 public:
  static constexpr char kName[] = "WCDownloadFileOperation";

  WCDownloadFileOperation(const QString& name, std::shared_ptr<WCFileModel> model)
      : ProxyDownload(name, std::move(model)) {}

  std::shared_ptr<WCFileModel> model() const { return std::static_pointer_cast<WCFileModel>(file_); }
};
