#include "protocol/codec/byte_writer.h"

void ByteWriter::writeString(const QString& text) {
  const QByteArray utf8 = text.toUtf8();
  // A zero inside the text would end it early and shift everything behind it.
  const qsizetype zero = utf8.indexOf('\0');
  bytes_.append(zero < 0 ? utf8 : utf8.first(zero)).append('\0');
}

void ByteWriter::put(const QByteArray& data, quint32 length, bool isText) {
  qsizetype used = data.size();
  if (used > length) {
    used = length;
    while (isText && used > 0 && (data[used] & 0xC0) == 0x80) --used;
  }
  bytes_.append(data.constData(), used);
  writeZeros(length - used);
}
