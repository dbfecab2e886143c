#include "protocol/codec/byte_writer.h"

#include <QStringEncoder>

void ByteWriter::writeString(const QString& text) {
  const qsizetype length = encode(text);
  // A zero inside the text would end it early and shift everything behind it.
  const void* zero = length > 0 ? std::memchr(at_, 0, size_t(length)) : nullptr;
  at_ += zero ? static_cast<const char*>(zero) - at_ : length;
  writeZeros(1);
}

void ByteWriter::writeString(const QString& text, quint32 length) {
  qsizetype used = encode(text);
  if (used > length) {
    used = length;
    while (used > 0 && (at_[used] & 0xC0) == 0x80) --used;
  }
  at_ += used;
  if (used < length) writeZeros(length - used);
}

void ByteWriter::writeData(const QByteArray& data, quint32 length) {
  const qsizetype used = std::min<qsizetype>(data.size(), length);
  if (used > 0) std::memcpy(room(used), data.constData(), size_t(used));
  at_ += used;
  if (used < length) writeZeros(length - used);
}

QByteArray ByteWriter::take() {
  if (bytes_.isEmpty()) return {first_, std::exchange(at_, first_) - first_};
  bytes_.truncate(size());
  at_ = first_;
  end_ = first_ + sizeof first_;
  return std::exchange(bytes_, {});
}

qsizetype ByteWriter::utf8Size(QStringView text) {
  const char16_t* units = text.utf16();
  const qsizetype length = text.size();
  // Without branches, so that the compiler counts many units at a time.
  quint32 more = 0;
  quint32 surrogates = 0;
  for (qsizetype i = 0; i < length; ++i) {
    more += quint32(units[i] >= 0x80) + quint32(units[i] >= 0x800);
    surrogates += quint32((units[i] & 0xF800) == 0xD800);
  }
  qsizetype size = length + more;
  // A pair takes four bytes, not two times three; a half alone is replaced by a character of three.
  for (qsizetype i = 0; surrogates > 1 && i + 1 < length; ++i) {
    if (QChar::isHighSurrogate(units[i]) && QChar::isLowSurrogate(units[i + 1])) size -= 2;
  }
  return size;
}

void ByteWriter::grow(qsizetype count) {
  const qsizetype written = size();
  const bool isFirst = bytes_.isEmpty();
  bytes_.resize(std::max<qsizetype>(2 * (end_ - start()), written + count));
  if (isFirst) std::memcpy(bytes_.data(), first_, size_t(written));
  at_ = bytes_.data() + written;
  end_ = bytes_.data() + bytes_.size();
}

qsizetype ByteWriter::encode(const QString& text) {
  if (text.isEmpty()) return 0;
  QStringEncoder encoder(QStringEncoder::Utf8, QStringEncoder::Flag::Stateless);
  char* start = room(encoder.requiredSpace(text.size()));
  return encoder.appendToBuffer(start, text) - start;
}
