#pragma once

#include "protocol/codec/fields.h"
#include "protocol/codec/parser.h"

// Base of the aligned records: the packet header is the first field, and the packet is laid out like a C
// structure. It is never cut.
template <class Self, class Base = Parser>
class BaseHandle : public Base {
 public:
  quint16 cmd() const override { return headerCmd(); }
  void setCmd(quint16 cmd) override { headerCmd() = cmd; }

  QByteArray toData() const override {
    ByteWriter writer;
    AlignedWriter walker(writer);
    self().fields(walker);
    walker.finish();
    return Messagex::measured(writer.take());
  }
  QList<QByteArray> packets() const override { return {toData()}; }

  bool parse(ByteReader& reader) override {
    AlignedReader walker(reader);
    self().fields(walker);
    return !reader.failed();
  }
  bool parsePacket(ByteReader& packet) override { return parse(packet); }

  void countFields() override {
    FieldCounter walker;
    self().fields(walker);
  }

 private:
  // One list serves both directions, so it is no const function.
  Self& self() const { return const_cast<Self&>(static_cast<const Self&>(*this)); }

  // The header is the first thing that every list names.
  struct CmdFinder {
    static constexpr bool decoding = false;
    quint16* found = nullptr;
    void operator()(HeaderRecord auto& header, auto&&...) { found = &header.mCmd; }
    void operator()(auto&&...) {}
    qsizetype left() const { return kNoEnd; }
  };
  quint16& headerCmd() const {
    CmdFinder finder;
    self().fields(finder);
    return *finder.found;
  }
};
