#pragma once

#include "protocol/codec/fields.h"
#include "protocol/codec/fragments.h"
#include "protocol/codec/parser.h"

// Base of the packed records: value after value, without a header of their own, cut into as many packets as
// they need.
template <class Self, class Base = Parser>
class BaseVo : public Base {
 public:
  quint16 cmd() const override { return cmd_; }
  void setCmd(quint16 cmd) override { cmd_ = cmd; }

  QByteArray toData() const override {
    ByteWriter writer;
    PackedWriter::write(writer, static_cast<const Self&>(*this));
    return writer.take();
  }
  QList<QByteArray> packets() const override { return fragments::cut(cmd_, toData()); }

  bool parse(ByteReader& reader) override {
    PackedReader::read(reader, static_cast<Self&>(*this));
    return !reader.failed();
  }
  bool parsePacket(ByteReader& packet) override {
    packet.skip(Messagex::kSize);
    return parse(packet);
  }

  void countFields() override {
    FieldCounter walker;
    if constexpr (ListsFields<Self, FieldCounter>) static_cast<Self&>(*this).fields(walker);
  }

 private:
  quint16 cmd_ = 0;
};
