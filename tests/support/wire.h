#pragma once

#include "protocol/codec/byte_writer.h"

// Packets written out by hand: how they have to look, apart from the classes that make
// and read them.
namespace wire {

// Numbers of 16, 32 and 64 bits.
struct S {
  quint16 value;
};
struct L {
  quint32 value;
};
struct LL {
  quint64 value;
};
// A text in so many bytes, and zero bytes.
struct Fixed {
  QString text;
  int size;
};
struct Zeros {
  int count;
};
// A text behind its length in bytes, and one that a zero byte ends.
struct Counted {
  QString text;
};
struct Ended {
  QString text;
};

inline void write(ByteWriter& out, S number) { out.writeInt16(number.value); }
inline void write(ByteWriter& out, L number) { out.writeInt32(number.value); }
inline void write(ByteWriter& out, quint32 number) { out.writeInt32(number); }
inline void write(ByteWriter& out, LL number) { out.writeLong(number.value); }
inline void write(ByteWriter& out, const Fixed& text) { out.writeString(text.text, quint32(text.size)); }
inline void write(ByteWriter& out, Zeros zeros) { out.writeZeros(zeros.count); }
inline void write(ByteWriter& out, const Counted& text) {
  const QByteArray bytes = text.text.toUtf8();
  out.writeInt32(quint32(bytes.size()));
  out.writeData(bytes);
}
inline void write(ByteWriter& out, const Ended& text) { out.writeData(text.text.toUtf8() + '\0'); }

template <class... Values>
QByteArray bytes(const Values&... values) {
  ByteWriter out;
  (write(out, values), ...);
  return out.take();
}

}  // namespace wire
