#include "protocol/codec/byte_reader.h"

#include <cstring>

QList<quint32> ByteReader::readInt32Array(quint32 count) {
  QList<quint32> numbers;
  const char* bytes = take(qsizetype(count) * 4);
  if (!bytes || count == 0) return numbers;
  numbers.resize(count);
  qFromBigEndian<quint32>(bytes, count, numbers.data());
  return numbers;
}

QString ByteReader::readString() {
  const void* zero = left() ? std::memchr(at_, 0, left()) : nullptr;
  const qsizetype length = zero ? static_cast<const char*>(zero) - at_ : left();
  const QString result = text(at_, length);
  at_ += length + (zero ? 1 : 0);
  return result;
}

void ByteReader::fail(qsizetype wanted) {
  if (failed()) return;
  wanted_ = wanted;
  end_ = at_;
}

QString ByteReader::failure() const {
  return QStringLiteral("at byte %1: %2 wanted, %3 left").arg(position()).arg(wanted_).arg(wholeEnd_ - at_);
}

QString ByteReader::text(const char* bytes, qsizetype length) {
  if (length == 0) return {};
  if (const void* zero = std::memchr(bytes, 0, length)) length = static_cast<const char*>(zero) - bytes;
  const QByteArrayView utf8(bytes, length);
  QString result = QString::fromUtf8(utf8);
  // The decoder marks what it could not read; only then is it worth asking whether the mark was sent.
  if (result.contains(QChar::ReplacementCharacter) && !utf8.isValidUtf8()) return {};
  return result;
}
