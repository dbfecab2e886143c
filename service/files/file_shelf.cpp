#include "service/files/file_shelf.h"

#include "platform/base/files.h"
#include "utilities/digests.h"

namespace {

QString nameOf(quint32 fromId, quint32 fileId) { return QString("%1-%2").arg(fromId).arg(fileId); }

}  // namespace

void FileShelf::put(quint32 fromId, quint32 fileId, const QByteArray& bytes) {
  QFile file(path(fromId, fileId));
  if (file.open(QIODevice::WriteOnly)) file.write(bytes);
}

std::optional<QByteArray> FileShelf::content(quint32 fromId, quint32 fileId) const {
  return files::read(path(fromId, fileId));
}

void FileShelf::remove(quint32 fromId, quint32 fileId) { QFile::remove(path(fromId, fileId)); }

QString FileShelf::path(quint32 fromId, quint32 fileId) const {
  return folder_.filePath(nameOf(fromId, fileId));
}

bool FileShelf::holds(quint32 fromId, quint32 fileId, const QString& checkSum) const {
  return !checkSum.isEmpty() && digests::getMd5withFilePath(path(fromId, fileId)) == checkSum;
}

QString FileShelf::partialPath(quint32 fromId, quint32 fileId, const QString& checkSum) const {
  return path(fromId, fileId) + '.' + files::safeFileName(checkSum);
}

bool FileShelf::isArriving(quint32 fromId, quint32 fileId) const {
  return !QDir(folder_.path()).entryList({nameOf(fromId, fileId) + ".*"}).isEmpty();
}

bool FileShelf::finish(quint32 fromId, quint32 fileId, const QString& checkSum) {
  const QString partial = partialPath(fromId, fileId, checkSum);
  const bool isRight = digests::getMd5withFilePath(partial) == checkSum;
  std::lock_guard lock(finishing_);
  // A connection that its client had given up may have brought the same bytes.
  if (!QFile::exists(partial)) return holds(fromId, fileId, checkSum);
  QFile::remove(isRight ? path(fromId, fileId) : partial);
  return isRight && QFile::rename(partial, path(fromId, fileId));
}
