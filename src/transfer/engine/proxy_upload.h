#pragma once

#include "transfer/engine/proxy_operation.h"

// Brings a file to the file proxy. It is up when the proxy has said so, and not before.
class ProxyUpload : public ProxyOperation {
 protected:
  using ProxyOperation::ProxyOperation;

  // Whether the position that the proxy names means that nothing is left to send.
  virtual bool holdsWholeFile(quint64 position, quint64 size) const { return position == size; }

 private:
  void move() override;
  // `position` is where the file stands, before and after.
  TransferEnd upload(FileFacts facts, qint64& position);
  void settle(const TransferEnd& end, std::optional<qint64> position);
};
