#pragma once

#include "transfer/delegate_service/wc_file_model.h"
#include "transfer/engine/proxy_upload.h"

// Brings one file of the delegate-based service to the file proxy. Nobody but the delegates hears of it.
class WCUploadFileOperation final : public ProxyUpload {
 public:
  static constexpr char kName[] = "WCUploadFileOperation";

  WCUploadFileOperation(const QString& name, std::shared_ptr<WCFileModel> model)
      : ProxyUpload(name, std::move(model)) {}

  std::shared_ptr<WCFileModel> model() const { return std::static_pointer_cast<WCFileModel>(file_); }

 private:
  bool holdsWholeFile(quint64 position, quint64 size) const override { return position >= size; }
};
