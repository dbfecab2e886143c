#include "transfer/engine/proxy_operation.h"

#include "transfer/offline_files/offline_file_queues.h"
#include "transfer/records/file_proxy_connect.h"

namespace {

constexpr quint16 kLastCmd = 270;

}  // namespace

void ProxyOperation::run() {
  // The cancelled operation that this one replaces may still be writing to the file and its state.
  const auto& uploads = offline_file_queues::uploads();
  const auto& own = uploads.isCurrent() ? uploads : offline_file_queues::downloads();
  for (const auto& earlier : own.operations()) {
    if (earlier.get() == this) break;
    if (earlier->name() == name()) earlier->waitUntilFinished();
  }
  move();
  connection_.close();
}

FileProxyConnect ProxyOperation::request(quint16 cmd, const FileFacts& facts, qint64 position) const {
  FileProxyConnect record;
  record.setCmd(cmd);
  record.mVersion = facts.login.version;
  record.mFrom = facts.fromId;
  record.mTo = facts.toId;
  record.mId = quint32(file_->fileId());
  record.mFileSizeHigh = quint32(facts.size >> 32);
  record.mFileSizeLow = quint32(facts.size);
  record.mStartFileSizeHigh = quint32(position >> 32);
  record.mStartFileSizeLow = quint32(position);
  record.mUsername = facts.login.userName;
  record.mPassword = facts.login.password;
  record.mType = facts.kind;
  record.mSourcetype = facts.login.sourceType;
  record.mSystemType = facts.login.systemType;
  return record;
}

std::optional<QByteArray> ProxyOperation::hear(std::initializer_list<quint16> lengths) {
  const auto bytes = connection_.readPacket(lengths);
  if (bytes && !bytes->isEmpty() && Messagex::fastParseWithData(*bytes)->mCmd <= kLastCmd) return bytes;
  connection_.close();
  return std::nullopt;
}
