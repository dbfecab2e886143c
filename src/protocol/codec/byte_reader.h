#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <QtEndian>

// Reads the values of a packet one after the other. Reading past the end gives 0 or an empty value, moves
// nothing and marks the reader as failed for good, so a decoder reads on and asks once at its end. A copy is
// a bookmark: whoever keeps the whole entries of a list that was cut off tries each entry on a copy.
class ByteReader {
 public:
  explicit ByteReader(QByteArrayView data)
      : begin_(data.data()), at_(begin_), end_(begin_ + data.size()), wholeEnd_(end_) {}

  quint16 readInt16() { return number<quint16>(); }
  quint32 readInt32() { return number<quint32>(); }
  // 64-bit ids travel in little-endian order, unlike everything else.
  quint64 readLong() { return qbswap(number<quint64>()); }
  QList<quint32> readInt32Array(quint32 count);

  // `length` bytes of UTF-8, which may end earlier with a zero byte. Bytes that are no UTF-8 give an empty
  // text.
  QString readString(quint32 length) {
    const char* bytes = take(length);
    return bytes ? text(bytes, length) : QString();
  }
  // Up to and past the next zero byte; without one, to the end of the data.
  QString readString();
  QByteArray readData(quint32 length) {
    const char* bytes = take(length);
    return bytes ? QByteArray(bytes, length) : QByteArray();
  }
  void skip(qsizetype length) { take(length); }
  QByteArrayView rest() const { return {at_, end_}; }

  qsizetype position() const { return at_ - begin_; }
  qsizetype left() const { return end_ - at_; }
  bool failed() const { return wanted_ >= 0; }
  // For values that cannot be right, such as a count that the rest of the packet cannot hold.
  void fail(qsizetype wanted);
  // What was wanted where, and what was there: for the log. Never holds content.
  QString failure() const;

 private:
  template <class Number>
  Number number() {
    const char* bytes = take(sizeof(Number));
    return bytes ? qFromBigEndian<Number>(bytes) : Number(0);
  }
  const char* take(qsizetype length) {
    if (length > end_ - at_) [[unlikely]] {
      fail(length);
      return nullptr;
    }
    const char* bytes = at_;
    at_ += length;
    return bytes;
  }
  static QString text(const char* bytes, qsizetype length);

  const char* begin_;
  const char* at_;
  const char* end_;  // drawn back to at_ by a failure, so that every later read fails too
  const char* wholeEnd_;
  qsizetype wanted_ = -1;
};
