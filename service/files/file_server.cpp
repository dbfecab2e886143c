#include "service/files/file_server.h"

#include <QFileInfo>

bool FileServer::skipReceivers(Connection& client, quint32 count) {
  constexpr quint32 kMost = 100'000;
  return count <= kMost && client.read(count * 4);
}

qint64 FileServer::positionOf(const Upload& upload) {
  const auto& [fromId, fileId, checkSum, size] = upload;
  if (size == 0) files.put(fromId, fileId, {});
  if (size == 0 || files.holds(fromId, fileId, checkSum)) return size;
  const qint64 arrived = QFileInfo(files.partialPath(fromId, fileId, checkSum)).size();
  if (arrived < size) return arrived;
  return files.finish(fromId, fileId, checkSum) ? size : 0;
}

std::optional<bool> FileServer::receive(Connection& client, const Upload& upload, qint64 position) {
  QFile file(files.partialPath(upload.fromId, upload.fileId, upload.checkSum));
  bool isWritten = file.open(QIODevice::ReadWrite | QIODevice::Unbuffered) && file.seek(position);
  QByteArray piece;
  const bool hasArrived = moveInPieces(position, upload.size, [&](qint64 most) {
    piece.resize(most);
    const qsizetype count = client.readSome(piece.data(), most);
    isWritten = isWritten && !faults().isDiskFull && file.write(piece.constData(), count) == count;
    return count;
  });
  if (!hasArrived) return std::nullopt;
  return isWritten && files.finish(upload.fromId, upload.fileId, upload.checkSum);
}

bool FileServer::send(Connection& client, QIODevice& file, qint64 position) {
  return file.seek(position) && moveInPieces(position, file.size(), [&](qint64 most) {
           const QByteArray piece = file.read(most);
           return client.write(piece) ? piece.size() : 0;
         });
}
