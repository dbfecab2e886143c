#include "utilities/digests.h"

#include "utilities/files.h"

#include <QCryptographicHash>
#include <QFile>
#include <QtEndian>

QString digests::md5(const QString& text) {
  return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex())
      .toUpper();
}

QString digests::sha1(const QString& text) {
  return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha1).toHex());
}

QString digests::getMd5withFilePath(const QString& path, const std::function<bool()>& shouldStop) {
  QFile file(files::fullPathOfFile(path));
  if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) return {};
  QCryptographicHash hash(QCryptographicHash::Md5);
  char block[16384];
  for (;;) {
    const qint64 size = file.read(block, sizeof block);
    if (size < 0 || (shouldStop && shouldStop())) return {};
    if (size == 0) return QString::fromLatin1(hash.result().toHex());
    hash.addData(QByteArrayView(block, size));
  }
}

std::optional<QByteArray> digests::decodeBase64WithString(const QString& text) {
  QByteArray digits;
  for (QChar c : text) {
    if (c == ' ' || c == '\t' || c == '\n' || c == '\r' || c == '\f') continue;
    if (c.unicode() > 127) return std::nullopt;
    digits += char(c.unicode());
  }
  // One digit alone holds no byte; the strict decoder would pass it over.
  const qsizetype fill = digits.indexOf('=');
  if ((fill < 0 ? digits.size() : fill) % 4 == 1) return std::nullopt;
  const auto decoded = QByteArray::fromBase64Encoding(digits, QByteArray::AbortOnBase64DecodingErrors);
  if (!decoded) return std::nullopt;
  return decoded.decoded;
}

QByteArray digests::dataWithInt32(qint32 value) {
  QByteArray data(4, Qt::Uninitialized);
  qToBigEndian(value, data.data());
  return data;
}
