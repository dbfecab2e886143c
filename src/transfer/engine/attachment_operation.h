#pragma once

#include "transfer/engine/transfer_operation.h"
#include "transfer/engine/waiting_list.h"

// Works off a list of files over one connection with the attachment server and one login. When that is lost
// in the middle of a file, the next file gets a new one.
class AttachmentOperation : public TransferOperation {
 protected:
  AttachmentOperation(const QString& name, WaitingList& list)
      : TransferOperation(name, ServerInfo::kAttachmentServer), list_(list) {}

  virtual void move(TransferFile& file) = 0;

  // Connects and logs in when that is needed. kDone: `answer`, of that length and command, has come.
  TransferEnd::Result ask(const TransferLogin& login, const QByteArray& request, Parser& answer,
                          quint16 length, quint16 cmd);
  TransferEnd::Result hear(Parser& answer, quint16 length, std::optional<quint16> cmd);

  WaitingList& list_;

 private:
  void run() final;
  TransferEnd::Result loginAttachServer(const TransferLogin& login);

  QString userName_;  // of the connection
};
