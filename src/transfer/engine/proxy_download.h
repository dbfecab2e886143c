#pragma once

#include "transfer/engine/proxy_operation.h"

// Fetches a file from the file proxy. It goes on behind what its partial file really holds.
class ProxyDownload : public ProxyOperation {
 protected:
  using ProxyOperation::ProxyOperation;

  // The proxy has no such file. True when another transfer takes it over, with its state.
  virtual bool handOver() { return false; }

 private:
  void move() override;
  TransferEnd::Result download(const FileFacts& facts, std::optional<qint64>& position);
};
