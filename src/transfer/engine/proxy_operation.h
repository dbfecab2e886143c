#pragma once

#include "transfer/engine/transfer_operation.h"

class FileProxyConnect;

// Moves one file over a connection of its own with the file proxy, in a queue of offline files.
class ProxyOperation : public TransferOperation {
 protected:
  ProxyOperation(const QString& name, TransferFile::Ptr file)
      : TransferOperation(name, ServerInfo::kFileProxy), file_(std::move(file)) {}

  virtual void move() = 0;

  // All but the checksum.
  FileProxyConnect request(quint16 cmd, const FileFacts& facts, qint64 position) const;
  // An answer of one of these lengths; none when the connection has ended, or has been closed over nonsense.
  std::optional<QByteArray> hear(std::initializer_list<quint16> lengths);

  const TransferFile::Ptr file_;

 private:
  void run() final;
};
