#include "platform/base/files.h"
#include "platform/base/log.h"

#include <unistd.h>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QSaveFile>

namespace {

// A file name holds 255 bytes; the rest is for what gets added to it.
constexpr int kLongestName = 200;
constexpr int kLongestExtension = 20;

// As many whole characters from the start as fit into that many bytes of UTF-8.
QString cutToBytes(const QString& text, int bytes) {
  QString cut = text;
  while (cut.toUtf8().size() > bytes) {
    const int surplus = int(cut.toUtf8().size()) - bytes;
    cut.chop(qMax(1, surplus / 3));  // a UTF-16 unit makes three bytes at most
    if (!cut.isEmpty() && cut.back().isHighSurrogate()) cut.chop(1);
  }
  return cut;
}

// Some emoji are held together by it. In Persian and Indian words it shapes the letters, as does its
// opposite.
bool isJoiner(QChar c, const QString& before) {
  constexpr char16_t kNonJoiner = 0x200C, kJoiner = 0x200D, kFirstShaped = 0x0600;
  return (c == kNonJoiner || c == kJoiner) && !before.isEmpty() && before.back() >= QChar(kFirstShaped);
}

}  // namespace

std::optional<QByteArray> files::read(const QString& path) {
  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
  QByteArray data = file.readAll();
  if (file.error() != QFileDevice::NoError) return std::nullopt;
  return data;
}

bool files::writeAtomically(const QString& path, const QByteArray& data) {
  QSaveFile file(path);
  // commit() alone doesn't notice that there was no room for what was still buffered, by the file or, as with
  // the quota of a file server, by the system.
  if (file.open(QIODevice::WriteOnly) && file.write(data) == data.size() && file.flush() &&
      fdatasync(file.handle()) == 0 && file.commit()) {
    return true;
  }
  logWarning(QString("%1 was not written: %2").arg(QFileInfo(path).fileName(), file.errorString()));
  return false;
}

QString files::safeFileName(const QString& name) {
  QString safe;
  for (QChar c : name) {
    if (c == '/' || c == '\\') {
      safe.clear();
    } else if ((c.category() != QChar::Other_Control && c.category() != QChar::Other_Format) ||
               isJoiner(c, safe)) {
      safe += c;
    }
  }
  if (safe.isEmpty() || safe == "." || safe == "..") return "file";
  const int dot = int(safe.lastIndexOf('.'));
  QString extension = dot > 0 ? safe.mid(dot) : QString();
  if (extension.toUtf8().size() > kLongestExtension) extension.clear();
  safe.chop(extension.size());
  return cutToBytes(safe, kLongestName - int(extension.toUtf8().size())) + extension;
}

QString files::pathInside(const QString& folder, const QString& path) {
  if (path.isEmpty() || path.contains(QChar(0)) || QDir::isAbsolutePath(path)) return {};
  const QString base = QDir::cleanPath(folder);
  const QString full = QDir::cleanPath(base + '/' + path);
  if (full != base && !full.startsWith(base.endsWith('/') ? base : base + '/')) return {};
  return full;
}
