#pragma once

#include "protocol/codec/byte_reader.h"
#include "protocol/codec/byte_writer.h"
#include "protocol/codec/messagex.h"

#include <concepts>
#include <limits>
#include <type_traits>

// What a record's fields() may list besides plain numbers, texts and nested records:

// A text, bytes, or a list of numbers or records whose length stands in a field of its own. A list is written
// whole, whatever that field says.
template <class Value, class Count>
struct CountedField {
  Value& value;
  Count& count;
};
template <class Value, class Count>
CountedField<Value, Count> counted(Value& value, Count& count) {
  return {value, count};
}

// The same for nested records that need to know something of the record around them before they are read:
// they begin as copies of `prototype`.
template <class Element, class Count>
struct EntriesField {
  QList<Element>& list;
  Count& count;
  const Element prototype;
  bool mayBeCutOff;
};
template <class Element, class Count>
EntriesField<Element, Count> entries(QList<Element>& list, Count& count, Element prototype) {
  return {list, count, std::move(prototype), false};
}
// A list of which the whole entries are kept when the packet ends within it; nothing behind them is read
// then.
template <class Element, class Count>
EntriesField<Element, Count> wholeEntries(QList<Element>& list, Count& count, Element prototype = {}) {
  return {list, count, std::move(prototype), true};
}

// A text in a field of `size` bytes, filled up with zero bytes. One that is too long is cut between two
// characters so that a zero byte remains.
template <quint32 size>
struct FixedField {
  QString& text;
};
template <quint32 size>
FixedField<size> fixed(QString& text) {
  return {text};
}

// The list is walked by one of the classes below: fields(auto& f) { f(transid, state); }. In a record whose
// layout depends on its own values, an `if` between two calls of f does it, in both directions; f.decoding
// tells them apart and f.left() how many bytes there are still to read.
template <class Record, class Walker>
concept ListsFields = requires(Record& record, Walker& walker) {
  record.fields(walker);
};
template <class Record>
concept ReadsItself = requires(Record& record, ByteReader& reader) {
  record.read(reader);
};
template <class Record>
concept WritesItself = requires(const Record& record, ByteWriter& writer) {
  record.write(writer);
};
template <class Record>
concept HeaderRecord = std::same_as<Record, Messagex> || std::same_as<Record, MessageOld>;
template <class Record>
concept NestedRecord = std::is_class_v<Record> && !HeaderRecord<Record>;

// What left() tells where nothing is read.
inline constexpr qsizetype kNoEnd = std::numeric_limits<qsizetype>::max();

// Packed: value after value, no gaps.
class PackedReader {
 public:
  static constexpr bool decoding = true;
  explicit PackedReader(ByteReader& reader) : reader_(reader) {}

  template <class... Fields>
  void operator()(Fields&&... fields) {
    (field(fields), ...);
  }
  qsizetype left() const { return reader_.left(); }

  // A record may read itself instead of listing its fields for this direction.
  template <class Record>
  static void read(ByteReader& reader, Record& record) {
    if constexpr (ReadsItself<Record>) {
      record.read(reader);
    } else {
      PackedReader walker(reader);
      record.fields(walker);
    }
  }

 private:
  void field(quint16& value) { value = reader_.readInt16(); }
  void field(quint32& value) { value = reader_.readInt32(); }
  void field(quint64& value) { value = reader_.readLong(); }
  void field(QString& value) { value = reader_.readString(); }
  template <class Count>
  void field(CountedField<QString, Count>& field) {
    field.value = reader_.readString(field.count);
  }
  template <class Count>
  void field(CountedField<QByteArray, Count>& field) {
    field.value = reader_.readData(field.count);
  }
  template <class Count>
  void field(CountedField<QList<quint32>, Count>& field) {
    field.value = reader_.readInt32Array(field.count);
  }
  template <class Element, class Count>
  void field(CountedField<QList<Element>, Count>& field) {
    EntriesField<Element, Count> entries{field.value, field.count, {}, false};
    this->field(entries);
  }
  template <class Element, class Count>
  void field(EntriesField<Element, Count>& field) {
    field.list.clear();
    // Every entry takes a byte at least, so the packet's own size bounds what a false count can cost.
    if (!field.mayBeCutOff && field.count > reader_.left()) return reader_.fail(field.count);
    while (field.list.size() < field.count) {
      ByteReader attempt = reader_;
      Element element = field.prototype;
      PackedReader{attempt}(element);
      if (attempt.position() == reader_.position()) attempt.fail(1);
      if (attempt.failed() && field.mayBeCutOff) {
        reader_.skip(reader_.left());
        field.count = Count(field.list.size());
        return;
      }
      reader_ = attempt;
      if (reader_.failed()) return;
      field.list.append(std::move(element));
    }
  }
  template <NestedRecord Record>
  void field(Record& record) {
    read(reader_, record);
  }

  ByteReader& reader_;
};

class PackedWriter {
 public:
  static constexpr bool decoding = false;
  explicit PackedWriter(ByteWriter& writer) : writer_(writer) {}

  template <class... Fields>
  void operator()(Fields&&... fields) {
    (field(fields), ...);
  }
  qsizetype left() const { return kNoEnd; }

  template <class Record>
  static void write(ByteWriter& writer, const Record& record) {
    if constexpr (WritesItself<Record>) {
      record.write(writer);
    } else {
      PackedWriter walker(writer);
      // One list serves both directions, so it is no const function; this walker only reads.
      const_cast<Record&>(record).fields(walker);
    }
  }

 private:
  void field(quint16 value) { writer_.writeInt16(value); }
  void field(quint32 value) { writer_.writeInt32(value); }
  void field(quint64 value) { writer_.writeLong(value); }
  void field(const QString& value) { writer_.writeString(value); }
  template <class Count>
  void field(CountedField<QString, Count>& field) {
    writer_.writeString(field.value, field.count);
  }
  template <class Count>
  void field(CountedField<QByteArray, Count>& field) {
    writer_.writeData(field.value, field.count);
  }
  template <class Element, class Count>
  void field(CountedField<QList<Element>, Count>& field) {
    for (const Element& element : std::as_const(field.value)) this->field(element);
  }
  template <class Element, class Count>
  void field(EntriesField<Element, Count>& field) {
    for (const Element& element : std::as_const(field.list)) this->field(element);
  }
  template <NestedRecord Record>
  void field(const Record& record) {
    write(writer_, record);
  }

  ByteWriter& writer_;
};

// Aligned: 16 and 32 bits at a multiple of their width, counted from the start of the packet, which is filled
// up to a multiple of its widest number.
class AlignedReader {
 public:
  static constexpr bool decoding = true;
  explicit AlignedReader(ByteReader& reader) : reader_(reader), start_(reader.position()) {}

  template <class... Fields>
  void operator()(Fields&&... fields) {
    (field(fields), ...);
  }
  qsizetype left() const { return reader_.left(); }

 private:
  void align(qsizetype width) { reader_.skip((start_ - reader_.position()) & (width - 1)); }

  void field(quint16& value) {
    align(2);
    value = reader_.readInt16();
  }
  void field(quint32& value) {
    align(4);
    value = reader_.readInt32();
  }
  template <std::integral Number, class Count>
  void field(CountedField<QList<Number>, Count>& field) {
    field.value.clear();
    if (field.count > reader_.left()) return reader_.fail(field.count);
    field.value.resize(field.count);
    for (Number& number : field.value) this->field(number);
  }
  template <quint32 size>
  void field(FixedField<size>& field) {
    field.text = reader_.readString(size);
  }
  template <HeaderRecord Header>
  void field(Header& header) {
    header.fields(*this);
  }
  template <NestedRecord Record>
  void field(Record& packed) {
    PackedReader::read(reader_, packed);
  }

  ByteReader& reader_;
  const qsizetype start_;
};

class AlignedWriter {
 public:
  static constexpr bool decoding = false;
  explicit AlignedWriter(ByteWriter& writer) : writer_(writer) {}

  template <class... Fields>
  void operator()(Fields&&... fields) {
    (field(fields), ...);
  }
  qsizetype left() const { return kNoEnd; }
  void finish() { align(widest_); }

 private:
  void align(qsizetype width) {
    widest_ = std::max(widest_, width);
    writer_.writeZeros(-writer_.size() & (width - 1));
  }

  void field(quint16 value) {
    align(2);
    writer_.writeInt16(value);
  }
  void field(quint32 value) {
    align(4);
    writer_.writeInt32(value);
  }
  template <std::integral Number, class Count>
  void field(CountedField<QList<Number>, Count>& field) {
    for (const Number number : std::as_const(field.value)) this->field(number);
  }
  template <quint32 size>
  void field(FixedField<size>& field) {
    writer_.writeString(field.text, size - 1);
    writer_.writeZeros(1);
  }
  template <HeaderRecord Header>
  void field(Header& header) {
    header.fields(*this);
  }
  template <NestedRecord Record>
  void field(const Record& packed) {
    PackedWriter::write(writer_, packed);
  }

  ByteWriter& writer_;
  qsizetype widest_ = 1;
};

// Sets the counts from the values, in nested records too.
class FieldCounter {
 public:
  static constexpr bool decoding = false;

  template <class... Fields>
  void operator()(Fields&&... fields) {
    (field(fields), ...);
  }
  qsizetype left() const { return kNoEnd; }

 private:
  template <class Count>
  void field(CountedField<QString, Count>& field) {
    field.count = Count(ByteWriter::utf8Size(field.value));
  }
  template <class Count>
  void field(CountedField<QByteArray, Count>& field) {
    field.count = Count(field.value.size());
  }
  template <class Element, class Count>
  void field(CountedField<QList<Element>, Count>& field) {
    countList(field.value, field.count);
  }
  template <class Element, class Count>
  void field(EntriesField<Element, Count>& field) {
    countList(field.list, field.count);
  }
  template <class Other>
  void field(Other& other) {
    if constexpr (ListsFields<Other, FieldCounter>) other.fields(*this);
  }

  template <class Element, class Count>
  void countList(QList<Element>& list, Count& count) {
    count = Count(list.size());
    if constexpr (NestedRecord<Element>) {
      for (Element& element : list) field(element);
    }
  }
};
