#pragma once

#include <QByteArray>
#include <QString>
#include <QtEndian>

// Writes the values of a packet one after the other.
class ByteWriter {
 public:
  void writeInt16(quint16 value) { number(qToBigEndian(value)); }
  void writeInt32(quint32 value) { number(qToBigEndian(value)); }
  // 64-bit ids travel in little-endian order, unlike everything else.
  void writeLong(quint64 value) { number(qToLittleEndian(value)); }
  // UTF-8 and one zero byte.
  void writeString(const QString& text);
  // Exactly `length` bytes: a longer text is cut between two characters, a shorter one filled with zero
  // bytes.
  void writeString(const QString& text, quint32 length) { put(text.toUtf8(), length, true); }
  void writeData(const QByteArray& data, quint32 length) { put(data, length, false); }
  void writeData(const QByteArray& data) { bytes_.append(data); }
  void writeZeros(qsizetype count) { bytes_.append(count, '\0'); }

  qsizetype size() const { return bytes_.size(); }
  const QByteArray& data() const { return bytes_; }

 private:
  template <class Number>
  void number(Number value) {
    bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
  }
  void put(const QByteArray& data, quint32 length, bool isText);

  QByteArray bytes_;
};
