#pragma once

#include "transfer/engine/proxy_operation.h"

// Fetches a file from the file proxy. It goes on behind what its partial file really holds.
class ProxyDownload : public ProxyOperation {
 protected:
  using ProxyOperation::ProxyOperation;

 private:
  void move() override;
  TransferEnd::Result download(const FileFacts& facts, std::optional<qint64>& position);
};
