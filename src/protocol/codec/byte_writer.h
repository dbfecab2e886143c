#pragma once

#include <cstring>
#include <QByteArray>
#include <QString>
#include <QtEndian>

// Writes the values of a packet one after the other.
class ByteWriter {
 public:
  ByteWriter() = default;
  ByteWriter(const ByteWriter&) = delete;
  ByteWriter& operator=(const ByteWriter&) = delete;

  void writeInt16(quint16 value) { number(qToBigEndian(value)); }
  void writeInt32(quint32 value) { number(qToBigEndian(value)); }
  // 64-bit ids travel in little-endian order, unlike everything else.
  void writeLong(quint64 value) { number(qToLittleEndian(value)); }
  // UTF-8 and one zero byte.
  void writeString(const QString& text);
  // Exactly `length` bytes: a longer text is cut between two characters, a shorter one filled with zero
  // bytes.
  void writeString(const QString& text, quint32 length);
  void writeData(const QByteArray& data, quint32 length);
  void writeData(const QByteArray& data) { writeData(data, quint32(data.size())); }
  void writeZeros(qsizetype count) {
    if (count == 0) return;
    std::memset(room(count), 0, size_t(count));
    at_ += count;
  }

  qsizetype size() const { return at_ - start(); }
  // Everything written so far; the writer is empty afterwards.
  QByteArray take();

  // How many bytes a text takes.
  static qsizetype utf8Size(QStringView text);

 private:
  template <class Number>
  void number(Number value) {
    std::memcpy(room(sizeof value), &value, sizeof value);
    at_ += sizeof value;
  }
  // The place for the next bytes.
  char* room(qsizetype count) {
    if (end_ - at_ < count) [[unlikely]]
      grow(count);
    return at_;
  }
  void grow(qsizetype count);
  // Answers the number of bytes, which are yet to be counted in.
  qsizetype encode(const QString& text);

  const char* start() const { return bytes_.isEmpty() ? first_ : bytes_.constData(); }

  char first_[1536];  // what one datagram carries
  QByteArray bytes_;  // instead, for what is longer, with room behind at_
  char* at_ = first_;
  char* end_ = first_ + sizeof first_;
};
