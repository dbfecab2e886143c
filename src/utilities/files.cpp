#include "utilities/files.h"

#include "platform/base/folders.h"

#include <filesystem>
#include <QDir>
#include <QFileInfo>
#include <QTemporaryFile>

namespace {

// Whether removing it would take the documents folder along, by whatever name it is called.
bool holdsDocuments(const QString& path) {
  const QFileInfo info(path);
  if (info.isSymLink()) return false;  // only the link would go
  const QString real = info.canonicalFilePath();
  const QString documents = QFileInfo(folders::documents()).canonicalFilePath();
  return documents == real || documents.startsWith(real.endsWith('/') ? real : real + '/');
}

}  // namespace

QString files::applicationDocumentsDirectory() { return folders::documents() + '/'; }

QString files::fullPathOfFile(const QString& path) {
  return QDir::isAbsolutePath(path) ? path : pathInside(folders::documents(), path);
}

QString files::directory(SystemFolder folder) {
  return folder == SystemFolder::kCaches ? folders::caches() : folders::documents();
}

bool files::fileExist(const QString& path) {
  const QString full = fullPathOfFile(path);
  return !full.isNull() && QFileInfo::exists(full);
}

quint64 files::fileSize(const QString& path) {
  const QString full = fullPathOfFile(path);
  return full.isNull() ? 0 : quint64(QFileInfo(full).size());
}

bool files::createFile(const QString& path, const QByteArray& data) {
  const QString full = fullPathOfFile(path);
  if (full.isNull()) return false;
  if (QFileInfo::exists(full)) return true;
  QTemporaryFile file(full + ".XXXXXX");
  if (!file.open() || file.write(data) != data.size() || !file.flush()) return false;
  // Refuses to replace: whoever was quicker keeps the place.
  if (!QFile::rename(file.fileName(), full)) return QFileInfo::exists(full);
  file.setAutoRemove(false);
  return true;
}

bool files::createFolder(const QString& path) {
  const QString full = fullPathOfFile(path);
  return !full.isNull() && QDir().mkpath(full);
}

bool files::deleteFile(const QString& path) {
  if (path.isEmpty()) return true;
  const QString full = fullPathOfFile(path);
  if (full.isNull()) return false;
  const std::filesystem::path item(QFile::encodeName(QDir::cleanPath(full)).toStdString());
  std::error_code error;
  if (!std::filesystem::exists(std::filesystem::symlink_status(item, error))) return true;
  if (holdsDocuments(full)) return false;
  std::filesystem::remove_all(item, error);
  return !error;
}

bool files::deleteFolder(const QString& path) { return deleteFile(path); }

bool files::deleteFiles(const QStringList& paths) {
  return std::all_of(paths.begin(), paths.end(), deleteFile);
}

bool files::hasRoom() {
  constexpr qint64 kLeast = 1 << 16;
  QTemporaryFile probe(folders::documents() + "/room");
  return probe.open() && probe.write(QByteArray(kLeast, 'x')) == kLeast && probe.flush();
}

bool files::moveFrom(const QString& from, const QString& to) {
  const QString source = fullPathOfFile(from), destination = fullPathOfFile(to);
  return !source.isNull() && !destination.isNull() && QFile::rename(source, destination);
}
