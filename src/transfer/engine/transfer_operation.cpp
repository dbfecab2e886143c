#include "transfer/engine/transfer_operation.h"

#include "protocol/session/network/traffic.h"
#include "protocol/session/session_context.h"
#include "store/conversations/chat_state.h"
#include "store/records/messages/recevers.h"
#include "transfer/engine/partial_file.h"
#include "utilities/digests.h"
#include "utilities/files.h"
#include "utilities/images.h"

namespace {

// What a file that has filled the disk gives back, so that the store can go on with messages.
constexpr qint64 kRoomForStore = 16 << 20;

}  // namespace

TransferOperation::TransferOperation(const QString& name, ServerInfo::Index server)
    : BaseOperation(name),
      host_(ServerInfo::shareInstance().hostAtIndex(server)),
      port_(ServerInfo::shareInstance().portAtIndex(server)) {
  connection_.didSend =
      connection_.didReceive = [](quint64 size) { Traffic::getInstance().addTraffic(size); };
}

void TransferOperation::cancel() {
  BaseOperation::cancel();
  connection_.cancel();
}

QByteArray TransferOperation::packet(Parser& record, const TransferLogin& login) {
  record.contextIdentifier = login.contextIdentifier;
  QByteArray bytes = record.toData();
  const auto& session = SessionContext::contextWithIdentifier(login.contextIdentifier);
  Messagex::stamp(bytes, 0, session.sessionId(), Messagex::maskOfSecurityCode(session.securityCode()));
  return bytes;
}

QByteArray TransferOperation::receiverList(const QList<quint32>& ids) {
  Recevers list;
  list.receverIds = ids;
  return list.toData();
}

QString TransferOperation::checkSum(const QString& path) const {
  return digests::getMd5withFilePath(path, [this] { return isCancelled(); });
}

TransferEnd::Result TransferOperation::sendBytes(TransferFile& file, const FileFacts& facts,
                                                 qint64& position) {
  QFile source(facts.path);
  if (!source.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) return hangUp(TransferEnd::kMissing);
  if (position > facts.size || !source.seek(position)) return hangUp(TransferEnd::kFailed);
  QByteArray piece(facts.pieceSize, Qt::Uninitialized);
  while (position < facts.size) {
    if (file.isPaused()) return hangUp(TransferEnd::kStopped);
    const qint64 count = source.read(piece.data(), std::min<qint64>(piece.size(), facts.size - position));
    if (count <= 0) return hangUp(TransferEnd::kFailed);  // it has shrunk
    // It has grown: somebody is still copying it there, and nobody can use its beginning.
    const bool isLast = position + count == facts.size;
    if (isLast && source.size() != facts.size) return hangUp(TransferEnd::kFailed);
    if (!connection_.write({piece.constData(), count})) return interruption();
    position += count;
    if (!file.didMove(position, facts.size)) return hangUp(TransferEnd::kFailed);
  }
  return TransferEnd::kDone;
}

TransferEnd::Result TransferOperation::receiveBytes(TransferFile& file, const FileFacts& facts,
                                                    PartialFile& partial, qint64& position) {
  if (position > facts.size || !partial.goOnAt(position)) {
    position = 0;
    return hangUp(TransferEnd::kFailed);
  }
  const auto makeRoom = [&] {
    position = std::max<qint64>(position - kRoomForStore, 0);
    partial.goOnAt(position);
    return hangUp(TransferEnd::kNoRoom);
  };
  QByteArray piece(facts.pieceSize, Qt::Uninitialized);
  while (position < facts.size) {
    const qsizetype count =
        connection_.readSome(piece.data(), std::min<qint64>(piece.size(), facts.size - position));
    if (count == 0) return interruption();
    if (!partial.append({piece.constData(), count})) return makeRoom();
    position += count;
    if (partial.isDeleted()) {
      position = 0;
      return hangUp(TransferEnd::kFailed);
    }
    // The last step is told when the file stands at its place.
    if (position < facts.size && !file.didMove(position, facts.size)) return makeRoom();
  }
  if (!partial.flush()) {
    position = 0;
    return hangUp(TransferEnd::kNoRoom);
  }
  if (facts.isThumb) {
    const QByteArray data = files::read(facts.partialPath).value_or(QByteArray());
    const QByteArray kept = images::quicklyRead(data);
    if (kept != data && !files::writeAtomically(facts.partialPath, kept)) return hangUp(TransferEnd::kFailed);
  }
  return partial.finish(facts.path, !facts.liesAmongOthers) ? TransferEnd::kDone
                                                            : hangUp(TransferEnd::kFailed);
}

TransferEnd::Result TransferOperation::hangUp(TransferEnd::Result result) {
  connection_.close();
  return result;
}

void TransferOperation::markStarted(TransferState& state) {
  state.set(kChatStateFileStarted);
  state.clear(kChatStatePause | kChatStateWaiting);
}
