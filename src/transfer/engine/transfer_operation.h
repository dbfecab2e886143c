#pragma once

#include "platform/base/base_operation.h"
#include "protocol/session/network/server_info.h"
#include "transfer/engine/connection.h"
#include "transfer/engine/transfer_file.h"

class PartialFile;

// What all operations share that move files: a connection with their server which cancelling ends at once,
// and the way of a file's bytes in both directions. All work is done in run(), step after step.
class TransferOperation : public BaseOperation {
 public:
  void cancel() override;

 protected:
  TransferOperation(const QString& name, ServerInfo::Index server);

  bool connect() { return connection_.open(host_, port_); }
  // With the id and the code of the login's session in its header.
  static QByteArray packet(Parser& record, const TransferLogin& login);
  static QByteArray receiverList(const QList<quint32>& ids);
  // Null when the file can't be read, or the operation is cancelled meanwhile.
  QString checkSum(const QString& path) const;

  // From `position` to `size`. Unless they answer kDone, the connection is closed: the server is in the
  // middle of the file. `position` tells how far they have come.
  TransferEnd::Result sendBytes(TransferFile& file, const FileFacts& facts, qint64& position);
  TransferEnd::Result receiveBytes(TransferFile& file, const FileFacts& facts, PartialFile& partial,
                                   qint64& position);

  // What a call of the connection means that has failed.
  TransferEnd::Result interruption() const {
    return isCancelled() ? TransferEnd::kStopped : TransferEnd::kCutOff;
  }
  TransferEnd::Result hangUp(TransferEnd::Result result);
  // A file is taken up.
  static void markStarted(TransferState& state);

  Connection connection_;

 private:
  const QString host_;
  const quint16 port_;
};
