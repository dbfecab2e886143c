#include "transfer/engine/partial_file.h"

#include <fcntl.h>
#include <unistd.h>
#include <cerrno>
#include <cstdio>
#include <QDir>

namespace {

// The disk is set to work after so many bytes, so that little is left to wait for at the end.
constexpr qint64 kFlushEvery = 8 << 20;

bool makeFolderOf(const QString& path) { return QDir().mkpath(QFileInfo(path).path()); }

bool rename(const QString& from, const QString& to, bool mayReplace) {
  const QByteArray source = QFile::encodeName(from), target = QFile::encodeName(to);
  if (!mayReplace) {
    if (renameat2(AT_FDCWD, source, AT_FDCWD, target, RENAME_NOREPLACE) == 0) return true;
    if (errno != EINVAL || QFile::exists(to)) return false;  // a file server can't tell by itself
  }
  return std::rename(source, target) == 0;
}

}  // namespace

PartialFile::~PartialFile() {
  if (file_.isOpen() && size() == 0) file_.remove();
}

bool PartialFile::open() {
  return !file_.fileName().isEmpty() && makeFolderOf(file_.fileName()) &&
         file_.open(QIODevice::ReadWrite | QIODevice::Unbuffered);
}

bool PartialFile::goOnAt(qint64 position) {
  if (position > size() || (position < size() && !file_.resize(position))) return false;
  return file_.seek(position);
}

bool PartialFile::append(QByteArrayView bytes) {
  if (file_.write(bytes.data(), bytes.size()) != bytes.size()) return false;
  notFlushed_ += bytes.size();
  if (notFlushed_ >= kFlushEvery) {
    sync_file_range(file_.handle(), file_.pos() - notFlushed_, notFlushed_, SYNC_FILE_RANGE_WRITE);
    notFlushed_ = 0;
  }
  return true;
}

bool PartialFile::flush() {
  if (fdatasync(file_.handle()) == 0) return true;
  file_.resize(0);
  return false;
}

bool PartialFile::finish(const QString& finalPath, bool mayReplace) {
  if (!makeFolderOf(finalPath)) return false;
  if (rename(file_.fileName(), finalPath, mayReplace)) {
    file_.close();
    return true;
  }
  if (errno != EXDEV) return false;
  // Its place is on another disk: it arrives there once more.
  PartialFile copy(finalPath + ".tmp");
  QFile::remove(copy.file_.fileName());
  return QFile::copy(file_.fileName(), copy.file_.fileName()) && copy.open() && copy.flush() &&
         copy.finish(finalPath, mayReplace) && file_.remove();
}
